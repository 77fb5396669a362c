import type { ReactNode } from 'react';

export interface HtmlArtifactPreviewProps {
  html: string;
}

/** Runs a page that a model wrote, out of reach of the app. It fills its container. */
export function HtmlArtifactPreview(_props: HtmlArtifactPreviewProps): ReactNode {
  throw new Error('HtmlArtifactPreview is not built yet');
}
