/*
 * Answers the prompts of a committee, in which several models answer one question and another
 * prompt merges their answers. Each kind is recognised by the instructions at its start, which are
 * imported from the app's code so that both sides use the same wording. For other prompts the
 * result is null, and the caller goes on to its other replies.
 */
import { buildCommitteePanelPrompt } from '../src/committee/committeePanelPrompt';
import { COMMITTEE_AGGREGATOR_PROMPT } from '../src/committee/synthesisPrompt';
import { cut, type ReplyStep, serverEvent, text, think } from './replyScript';

const PANEL_PROMPTS = Array.from({ length: 6 }, (_, index) => buildCommitteePanelPrompt(index));

const ANSWERS = [
  (question: string) => `The short answer to **${question}** is that nobody here can know: no model runs.

1. Take the question apart.
2. Answer each part.
3. Put the parts together again.`,
  (question: string) => `I doubt that “${question}” has one answer. Two things speak against it:

- What is taken for granted may be wrong.
- The opposite sounds just as good.`,
  (question: string) => `Start small with “${question}”, and look at the result tomorrow.

| Step | Time |
|:--|--:|
| Try it | 10 min |
| Measure | 5 min |`,
];

/** Returns the answer of one model of a panel, or the merged answer. Null for an ordinary prompt. */
export function committeeReply(prompt: string, model: string): ReplyStep[] | null {
  if (prompt.startsWith(COMMITTEE_AGGREGATOR_PROMPT)) return mergedReply(prompt);
  const place = PANEL_PROMPTS.findIndex((instructions) => prompt.startsWith(instructions));
  if (place < 0) return null;
  const question = prompt.slice(PANEL_PROMPTS[place]?.length).trim();
  const answer = ANSWERS[place % ANSWERS.length]?.(question) ?? question;
  // Later places answer more slowly: place 0 pauses 20 ms after each word, place 2 already 70 ms.
  const words = inWords(`${answer}\n\n*${model}*`, 20 + 25 * place);
  if (question.toLowerCase() !== 'show trouble') return words;
  if (place === 0) return [text('I was about to'), 300, serverEvent('error', { error: 'This model is overloaded.' })];
  // Each word is followed by its pause, so 12 steps are six words. Then the connection breaks.
  if (place === 1) return [...words.slice(0, 12), cut()];
  return place === 2 ? [think('This needs time.'), 10_000, ...words] : words;
}

function mergedReply(prompt: string): ReplyStep[] {
  // `slice(1)` drops the text before the first heading, which holds the instructions and not an
  // answer.
  const answers = prompt.split(/^### Answer \w+\n/m).slice(1);
  const firstLines = answers.map((answer) => `- ${answer.trim().split('\n')[0]}`);
  return [
    think('I compare the answers.'),
    400,
    ...inWords(`This is what can be said so far:\n\n${firstLines.join('\n')}`, 20),
  ];
}

function inWords(content: string, pauseMs: number): ReplyStep[] {
  return (content.match(/\S+\s*/g) ?? []).flatMap((word) => [text(word), pauseMs]);
}
