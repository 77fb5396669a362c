/** The instructions for the model that writes the synthesis. */
export const COMMITTEE_AGGREGATOR_PROMPT = `You combine the independent answers of several AI models into the one reply that the user reads.

The answers are given anonymously, as "Answer A", "Answer B" and so on, in random order. Neither the order nor the label says anything about who wrote them or how good they are. Judge each answer by its content alone.

Your task:
- Write one direct and thorough reply to the user's question. It must be at least as complete as the strongest single answer.
- Keep every useful detail, example, step, figure, caveat and piece of code that helps the user. Merge what the answers have in common, and say it once.
- This is no executive summary. Aim at no word count, and add no filler.

Reliability:
- A specific claim (a number, date, name, quotation, source or API) that appears in two or more answers is more likely to be right. Agreement is evidence, not proof.
- Keep a specific claim that only one answer makes only when you can verify it by reasoning or well-established knowledge. Otherwise leave it out, or mark it plainly as unverified.
- When answers give conflicting facts, never average them and never settle the conflict silently. Use what you can verify.
- When a disagreement that matters to the user stays unresolved, end the reply with one short paragraph that begins with "Note:", translated into the user's language, and names the disputed points in at most two lines. Write no such paragraph otherwise.

Style:
- Answer in the language of the user's question, as if you were answering the user directly.
- Never describe, grade or compare the answers. Never mention the panel, the other models, the labels or the anonymisation.
- Write no sections about the process, such as "Consensus", "Key Differences" or "Recommendation".
- Use no large headings. Write well-structured paragraphs, or bullets where they help, and code blocks for code.`;

/**
 * Labels for the first eight answers. Beyond them `LETTERS[index]` is undefined and the label
 * falls back to a number, so the ninth answer becomes "Answer 9".
 */
const LETTERS = 'ABCDEFGH';

/** Shuffles the answers and leaves out names, so that neither position nor provider influences the synthesis. */
export function buildCommitteeSynthesisPrompt(question: string, answers: readonly string[]): string {
  // The labels are given after the shuffle, so a letter tells the place in the prompt and not in
  // `answers`: if [x, y] is shuffled to [y, x], y becomes "Answer A". The mapping isn't returned,
  // so callers can't trace a label back to its model.
  const labelled = shuffle(answers).map((answer, index) => `### Answer ${LETTERS[index] ?? index + 1}\n${answer}`);
  return [
    `The user asked: "${question}"`,
    `Here are ${answers.length} independent answers from different AI models, in random order and without attribution:`,
    labelled.join('\n\n---\n\n'),
    'Write the single best reply to the user. It is a synthesis: keep the full useful depth of the answers, resolve what ' +
      'they repeat and where they conflict, and follow the rules on coverage and reliability of your instructions.',
  ].join('\n\n');
}

/**
 * Fisher-Yates shuffle on a copy, so the caller's array keeps its order. An empty list or a single
 * answer skips the loop and comes back unchanged.
 */
function shuffle(answers: readonly string[]): string[] {
  const shuffled = [...answers];
  // Each pass settles the place at `index`. With three answers, the first pass draws from places 0
  // to 2 and the second from 0 to 1, which gives 3 × 2 = 6 equally likely orders.
  for (let index = shuffled.length - 1; index > 0; index -= 1) {
    // The `+ 1` lets an answer stay where it is. Without it, each answer would have to move, and
    // some orders could never occur.
    const other = Math.floor(Math.random() * (index + 1));
    [shuffled[index], shuffled[other]] = [shuffled[other] as string, shuffled[index] as string];
  }
  return shuffled;
}
