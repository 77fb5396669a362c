import { useEffect, useRef } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import './HtmlArtifactPreview.css';

/** A page of its own, with its own content security policy: scripts of the preview run, but can't contact a server. */
const PREVIEW_PAGE = '/html-preview.html';

interface HtmlArtifactPreviewProps {
  html: string;
  /** More of the text may follow. The page is shown as it is written. */
  streaming: boolean;
}

/** Runs a page that a model wrote, isolated from the app. Fills its container. */
export function HtmlArtifactPreview({ html, streaming }: HtmlArtifactPreviewProps) {
  const { t } = useLocale();
  const frame = useRef<HTMLIFrameElement>(null);
  /** What the frame has received, or null while it loads. */
  const sent = useRef<{ html: string; isComplete: boolean; isShown?: boolean } | null>(null);

  function send() {
    const before = sent.current;
    if (!frame.current || !before) return;
    if (before.isComplete ? html === before.html : html.startsWith(before.html)) {
      if (before.isComplete) return;
      const piece = { html: html.slice(before.html.length), isComplete: !streaming };
      // A sandboxed page has no origin that could be given here.
      frame.current.contentWindow?.postMessage(piece, '*');
      sent.current = { html, isComplete: !streaming };
    } else {
      sent.current = null;
      frame.current.src = PREVIEW_PAGE;
    }
  }

  useEffect(send, [html, streaming]);

  function startWriting() {
    // The end of the written page also fires "load". The next "load" means that the page has reloaded itself and is
    // empty.
    if (sent.current?.isComplete && !sent.current.isShown) {
      sent.current.isShown = true;
      return;
    }
    sent.current = { html: '', isComplete: false };
    send();
  }

  return (
    <iframe
      ref={frame}
      className="qv-html-preview-frame"
      // Pages expect a white background, regardless of the app's theme.
      data-theme="light"
      title={t('artifact.html_preview')}
      src={PREVIEW_PAGE}
      sandbox="allow-scripts"
      // Otherwise the page could take the focus while the user is typing in the app, or put a video above all programs.
      allow="focus-without-user-activation 'none'; picture-in-picture 'none'"
      referrerPolicy="no-referrer"
      onLoad={startWriting}
    />
  );
}
