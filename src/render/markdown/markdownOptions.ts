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
  /** Images of unknown addresses load when the reader asks for them; without this, no image is shown at all. */
  allowRemoteImages?: boolean;
  /** Images of this page's own memory (`blob:`). */
  allowLocalImages?: boolean;
  /** Links with the icon of their site; bare URLs are then labelled with the site's name. */
  richLinks?: boolean;
  allowRemoteLinkIcons?: boolean;
  knownAddresses?: KnownAddresses;
  /** While the text still grows: what its end may yet become is held back or already looks as it will. */
  deferTrailingBareLinks?: boolean;
  /** The text ended in the middle, and keeps the look that it had. */
  isCutOff?: boolean;
  codeActions?: 'full' | 'portable';
  codeLabels?: CodeBlockLabels;
  artifactCards?: boolean;
  /** The card of an artifact whose fence is still open shows that it is being written. */
  artifactStreaming?: boolean;
  artifactLabels?: ArtifactLabels;
  tableRegionLabel?: string;
  /** The number of the first fence, when the text is a later part of a reply. */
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
