import type { ComposerBlock } from '../../foundation/records/pastedBlock';

/** A block as a chip shows it: a composer's own block, or one of a sent message with its text cut out of the message. */
export interface ContextChipContent extends ComposerBlock {
  imageStyleId?: string;
}

export interface ContextChipProps {
  content: ContextChipContent;
  /** Sent messages give none, and then there is no remove button. */
  onRemove?: (id: string) => void;
}
