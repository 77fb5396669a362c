import { useMemo } from 'react';
import { buildSvgPreviewDocument } from './buildSvgPreviewDocument';
import './SvgPreviewFrame.css';

interface SvgPreviewFrameProps {
  /** What `sanitizeSvg` gave. */
  svg: string;
  title: string;
}

/** Shows a drawing in a frame that may do nothing but show it. It fills its container. */
export function SvgPreviewFrame({ svg, title }: SvgPreviewFrameProps) {
  const document = useMemo(() => buildSvgPreviewDocument(svg), [svg]);
  return (
    <iframe
      className="qv-svg-preview-frame"
      title={title}
      srcDoc={document}
      sandbox=""
      referrerPolicy="no-referrer"
      loading="lazy"
    />
  );
}
