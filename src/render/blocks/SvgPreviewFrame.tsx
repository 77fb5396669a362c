import type { ReactNode } from 'react';

export interface SvgPreviewFrameProps {
  /** What `sanitizeSvg` gave. */
  svg: string;
  title: string;
}

/** Shows a drawing in a frame that may do nothing but show it. It fills its container. */
export function SvgPreviewFrame(_props: SvgPreviewFrameProps): ReactNode {
  throw new Error('SvgPreviewFrame is not built yet');
}
