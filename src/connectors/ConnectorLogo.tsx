import { type CSSProperties, useEffect, useState } from 'react';
import { prefixSvgIds } from './prefixSvgIds';

type Logos = typeof import('./connectorLogos').CONNECTOR_LOGOS;

let logos: Logos | null = null;
const loadLogos = async (): Promise<Logos> => {
  logos = (await import('./connectorLogos')).CONNECTOR_LOGOS;
  return logos;
};

interface ConnectorLogoProps {
  /** A catalogue id. Unknown ids get a chain link icon. */
  logoId: string;
  /** In pixels. */
  size?: number;
  style?: CSSProperties;
}

export function ConnectorLogo({ logoId, size = 24, style }: ConnectorLogoProps) {
  const [loaded, setLoaded] = useState(logos);
  useEffect(() => {
    if (!loaded) loadLogos().then(setLoaded, () => setLoaded({}));
  }, [loaded]);

  const svg = loaded && Object.hasOwn(loaded, logoId) ? loaded[logoId] : undefined;
  if (loaded && !svg) return <DefaultConnectorGlyph size={size} style={style} />;
  const place = { display: 'inline-flex', flexShrink: 0, width: size, height: size, ...style } as const;
  const markup = { __html: svg ? withInk(prefixSvgIds(svg, size, logoId), logoId) : '' };
  // biome-ignore lint/security/noDangerouslySetInnerHtml: the SVGs ship with the app.
  return <span aria-hidden="true" style={place} dangerouslySetInnerHTML={markup} />;
}

/** These logos are black, so they get the text colour instead, which is visible in both themes. */
const INK_MARKS = ['github', 'vercel', 'x-twitter'];

const withInk = (svg: string, logoId: string) =>
  INK_MARKS.includes(logoId)
    ? svg.replace(/<svg\b/, '<svg fill="currentColor"').replace(/ fill="#(?:\w{3}){1,2}"/g, '')
    : svg;

function DefaultConnectorGlyph({ size, style }: { size: number; style?: CSSProperties }) {
  return (
    <svg
      aria-hidden="true"
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={1.6}
      strokeLinecap="round"
      strokeLinejoin="round"
      style={{ flexShrink: 0, color: 'var(--text-secondary)', ...style }}
    >
      <path d="M10 7l1.8-1.8a4.2 4.2 0 0 1 6 6L16 13M14 17l-1.8 1.8a4.2 4.2 0 0 1-6-6L8 11M9.5 14.5l5-5" />
    </svg>
  );
}
