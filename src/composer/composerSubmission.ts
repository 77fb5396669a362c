import type { Attachment } from '../foundation/records/attachment';
import type { ComposerBlock, PastedBlock } from '../foundation/records/pastedBlock';

/** What the composer hands to a view that sends by itself. */
export interface ComposerSubmission {
  text: string;
  attachments?: Attachment[];
  pastedBlocks?: PastedBlock[];
  localContextBlocks?: ComposerBlock[];
  folderGrantIds?: string[];
  mode: 'chat' | 'work';
  capabilities: ('browser' | 'computer')[];
  approvalMode: string;
}
