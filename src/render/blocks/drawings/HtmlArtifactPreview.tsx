import { useEffect, useRef } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import './HtmlArtifactPreview.css';

/** Lies beside the app's page, with a content policy of its own: scripts of the preview run, but reach no server. */
const PREVIEW_PAGE = '/html-preview.html';

interface HtmlArtifactPreviewProps {
  html: string;
  /** More of the text may follow. The page builds up as it is written. */
  streaming: boolean;
}

/** Runs a page that a model wrote, out of reach of the app. It fills its container. */
export function HtmlArtifactPreview({ html, streaming }: HtmlArtifactPreviewProps) {
  const { t } = useLocale();
  const frame = useRef<HTMLIFrameElement>(null);
  /** What the frame has got; null while it loads. */
  const sent = useRef<{ html: string; isComplete: boolean; isShown?: boolean } | null>(null);

  function send() {
    const before = sent.current;
    if (!frame.current || !before) return;
    if (before.isComplete ? html === before.html : html.startsWith(before.html)) {
      if (before.isComplete) return;
      const piece = { html: html.slice(before.html.length), isComplete: !streaming };
      // A sandboxed page has no origin that could be named here.
      frame.current.contentWindow?.postMessage(piece, '*');
      sent.current = { html, isComplete: !streaming };
    } else {
      sent.current = null;
      frame.current.src = PREVIEW_PAGE;
    }
  }

  useEffect(send, [html, streaming]);

  function startWriting() {
    // The end of the written page is a "load" as well. After that one, the page has loaded itself anew and is empty.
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
      // Pages expect white paper, whatever the theme of the app.
      data-theme="light"
      title={t('artifact.html_preview')}
      src={PREVIEW_PAGE}
      sandbox="allow-scripts"
      // Else a page takes over what somebody is just writing in the app.
      allow="focus-without-user-activation 'none'"
      referrerPolicy="no-referrer"
      onLoad={startWriting}
    />
  );
}
