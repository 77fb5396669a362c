export type PastedBlockOrigin =
  'paste' | 'note' | 'note-context' | 'quote' | 'skill' | 'notebook-source' | 'project-file' | 'image-style';

interface QuoteSource {
  messageId?: string;
  modelId?: string;
}

interface PastedBlockFacts {
  id: string;
  lineCount: number;
  charCount: number;
  /** A label such as "Markdown" or "TypeScript", guessed for pastes. */
  language: string;
  /** Absent means "paste". */
  origin?: PastedBlockOrigin;
  label?: string;
  quoteSource?: QuoteSource;
}

/** A block in the composer, which contains its own text. */
export interface ComposerBlock extends PastedBlockFacts {
  text: string;
}

/** A block of a sent message: a range of the message text. Offsets count UTF-16 units; `end` is exclusive. */
export interface PastedBlock extends PastedBlockFacts {
  start: number;
  end: number;
  imageStyleId?: string;
  imageAspectRatio?: string;
  imageReferenceCount?: number;
}
