const START = '<think>';
const END = '</think>';

interface ReadText {
  thought: string;
  text: string;
}

/**
 * Splits a streamed text into thoughts and answer, for models that write their thoughts in front of the answer, between
 * <think> tags. Text that may be the beginning of a tag is held back until the next piece.
 */
export class LeadingThoughts {
  private stage: 'start' | 'thoughts' | 'gap' | 'answer' = 'start';
  private waiting = '';

  read(piece: string): ReadText {
    const text = this.waiting + piece;
    this.waiting = '';
    switch (this.stage) {
      case 'start':
        return this.readStart(text);
      case 'thoughts':
        return this.readThoughts(text);
      case 'gap':
        return this.readGap(text);
      case 'answer':
        return { thought: '', text };
      default:
        return this.stage satisfies never;
    }
  }

  /** Returns the text that was held back. Call this when the stream has ended. */
  end(): ReadText {
    const rest = this.waiting;
    this.waiting = '';
    return this.stage === 'thoughts' ? { thought: rest, text: '' } : { thought: '', text: rest };
  }

  private readStart(text: string): ReadText {
    const begun = text.trimStart();
    if (begun.startsWith(START)) {
      this.stage = 'thoughts';
      return this.readThoughts(begun.slice(START.length));
    }
    if (START.startsWith(begun)) {
      this.waiting = text;
      return { thought: '', text: '' };
    }
    this.stage = 'answer';
    return { thought: '', text };
  }

  private readThoughts(text: string): ReadText {
    const end = text.indexOf(END);
    if (end >= 0) {
      this.stage = 'gap';
      return { thought: text.slice(0, end), text: this.readGap(text.slice(end + END.length)).text };
    }
    let heldLength = END.length - 1;
    while (!text.endsWith(END.slice(0, heldLength))) heldLength--;
    this.waiting = text.slice(text.length - heldLength);
    return { thought: text.slice(0, text.length - heldLength), text: '' };
  }

  private readGap(text: string): ReadText {
    const answer = text.trimStart();
    if (answer) this.stage = 'answer';
    return { thought: '', text: answer };
  }
}
