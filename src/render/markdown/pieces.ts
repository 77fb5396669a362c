/**
 * One element of a rendered text. Code is kept apart from the HTML around it, and divided: it may be very long, and
 * while it is written only its last part changes.
 */
export interface Piece {
  /** Has a `CODE_PLACE` for each code block. */
  html: string;
  /** The parts of each code block. Unchanged code has the same array as before. */
  code: readonly (readonly Piece[])[];
}

/** Never occurs in a text. Browsers ignore it. */
export const CODE_PLACE = '\0';

export function wholeHtml({ html, code }: Piece): string {
  let index = 0;
  return html.replaceAll(CODE_PLACE, () => code[index++]?.map(wholeHtml).join('') ?? '');
}

export function isSamePiece(piece: Piece, other: Piece | undefined): boolean {
  return piece.html === other?.html && piece.code.every((parts, index) => parts === other.code[index]);
}
