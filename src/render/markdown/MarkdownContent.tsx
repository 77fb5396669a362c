export interface MarkdownContentProps {
  content: string;
  className?: string;
  /** In pixels; the settings font size when missing. */
  fontSize?: number;
  /** "soft" while the text still grows: new words fade in. */
  streamingEffect?: 'soft';
  allowRemoteImages?: boolean;
  allowRemoteLinkIcons?: boolean;
  allowLocalImages?: boolean;
  unwrapOuterMarkdownFence?: boolean;
  /** "portable": this view answers the code buttons itself. */
  codeActions?: 'full' | 'portable';
  artifactCards?: boolean;
  artifactStreaming?: boolean;
  fenceIndexBase?: number;
}

export function MarkdownContent(_props: MarkdownContentProps) {
  throw new Error('MarkdownContent is not built yet');
  // biome-ignore lint/correctness/noUnreachable: gives the component its type until it is built
  return <div />;
}
