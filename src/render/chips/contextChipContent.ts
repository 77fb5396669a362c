import type { ComposerBlock } from '../../foundation/records/pastedBlock';

/** A block as a chip shows it: from the composer, or from a sent message with its text extracted. */
export interface ContextChipContent extends ComposerBlock {
  imageStyleId?: string;
}

export interface ContextChipProps {
  content: ContextChipContent;
  /** Called to remove the chip. Chips of sent messages have no remove button, and omit this. */
  onRemove?: (id: string) => void;
}
