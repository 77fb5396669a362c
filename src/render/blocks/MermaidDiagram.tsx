import type { ReactNode } from 'react';

export interface MermaidDiagramProps {
  content: string;
  /** The text may still grow: mistakes in it are not shown yet. */
  streaming: boolean;
}

export function MermaidDiagram(_props: MermaidDiagramProps): ReactNode {
  throw new Error('MermaidDiagram is not built yet');
}
