import { svg as githubMark } from '@thesvg/icons/github';
import { svg as googleMark } from '@thesvg/icons/google';
import type { OAuthProvider } from './buildDesktopOAuthHandoffUrl';
import './ProviderMark.css';

const toImage = (svg: string) => `data:image/svg+xml,${encodeURIComponent(svg)}`;

export function ProviderMark({ provider }: { provider: OAuthProvider }) {
  if (provider === 'google') return <img className="qv-provider-mark" src={toImage(googleMark)} alt="" />;
  // The black logo gets the colour of the text, so that it is also visible on a dark background.
  const mask = `url("${toImage(githubMark)}")`;
  return <span className="qv-provider-mark qv-provider-mark--ink" style={{ maskImage: mask }} />;
}
