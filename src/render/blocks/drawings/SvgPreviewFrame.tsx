import { useMemo } from 'react';
import { buildSvgPreviewDocument } from './buildSvgPreviewDocument';
import './SvgPreviewFrame.css';

interface SvgPreviewFrameProps {
  /** The result of `sanitizeSvg`. */
  svg: string;
  title: string;
}

/** Shows a drawing in a frame without any permissions. Fills its container. */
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
