import { type KnownAddresses, NOTHING_KNOWN } from './knownAddresses';

interface CodeBlockLabels {
  copy: string;
  open: string;
  openInPanel: string;
  openInSidePanel: string;
  download: string;
  lineCountTemplate: string;
  showAllTemplate: string;
}

export interface ArtifactLabels {
  generating: string;
  clickToOpen: string;
  untitled: string;
  oneLine: string;
}

/** In the templates, `__COUNT__` stands for a number. */
export interface MarkdownRenderOptions {
  /** Images from unknown URLs load when the user clicks them. If this is false, remote images are shown as links. */
  allowRemoteImages?: boolean;
  /** Images from this page's memory (`blob:` URLs). */
  allowLocalImages?: boolean;
  /** Shows links with an icon, and labels bare URLs with the name of the site. */
  richLinks?: boolean;
  allowRemoteLinkIcons?: boolean;
  knownAddresses?: KnownAddresses;
  /**
   * Set this while the text is growing. If more text can change the meaning of its end, that end is held back or
   * already rendered as it will look.
   */
  deferTrailingBareLinks?: boolean;
  /** The text was cut off, and keeps the look that it had while it was growing. */
  isCutOff?: boolean;
  codeActions?: 'full' | 'portable';
  codeLabels?: CodeBlockLabels;
  artifactCards?: boolean;
  /** Marks the card of an artifact as being written while its fence is open. */
  artifactStreaming?: boolean;
  artifactLabels?: ArtifactLabels;
  tableRegionLabel?: string;
  /** The index of the first fence, if the text is a later part of a reply. */
  fenceIndexBase?: number;
  unwrapOuterMarkdownFence?: boolean;
}

export type MarkdownSettings = Required<MarkdownRenderOptions>;

const DEFAULT_SETTINGS: MarkdownSettings = {
  allowRemoteImages: true,
  allowLocalImages: false,
  richLinks: false,
  allowRemoteLinkIcons: false,
  knownAddresses: NOTHING_KNOWN,
  deferTrailingBareLinks: false,
  isCutOff: false,
  codeActions: 'full',
  codeLabels: {
    copy: 'Copy',
    open: 'Open',
    openInPanel: 'Open in panel',
    openInSidePanel: 'Open in side panel',
    download: 'Download code file',
    lineCountTemplate: '__COUNT__ lines',
    showAllTemplate: 'Show all __COUNT__ lines',
  },
  artifactCards: false,
  artifactStreaming: false,
  artifactLabels: {
    generating: 'Generating…',
    clickToOpen: 'Click to open',
    untitled: 'Untitled artifact',
    oneLine: '1 line',
  },
  tableRegionLabel: 'Scrollable table',
  fenceIndexBase: 0,
  unwrapOuterMarkdownFence: true,
};

export function completeMarkdownOptions(options: MarkdownRenderOptions): MarkdownSettings {
  const given = Object.entries(options).filter(([, value]) => value !== undefined);
  return { ...DEFAULT_SETTINGS, ...Object.fromEntries(given) };
}

export function fillCount(template: string, count: number): string {
  return template.replaceAll('__COUNT__', String(count));
}
