export interface CodeBlockLabels {
  copy: string;
  lineCountTemplate: string;
  showAllTemplate: string;
}

export interface ArtifactLabels {
  generating: string;
  clickToOpen: string;
  untitled: string;
}

/** In the templates, `__COUNT__` stands for a number. */
export interface MarkdownRenderOptions {
  allowRemoteImages?: boolean;
  allowLocalImages?: boolean;
  richLinks?: boolean;
  allowRemoteLinkIcons?: boolean;
  deferTrailingBareLinks?: boolean;
  codeActions?: 'full' | 'portable';
  codeLabels?: CodeBlockLabels;
  artifactCards?: boolean;
  artifactStreaming?: boolean;
  artifactLabels?: ArtifactLabels;
  tableRegionLabel?: string;
  fenceIndexBase?: number;
  unwrapOuterMarkdownFence?: boolean;
}

/** The HTML of a Markdown text. Whatever the text holds, it can only become what these rules create. */
export function renderMarkdown(_text: string, _options: MarkdownRenderOptions = {}): string {
  throw new Error('renderMarkdown is not built yet');
}
