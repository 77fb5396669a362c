import type { Message } from '../../foundation/records/message';

const LONG_REPLY_WEIGHT = 1400;

/** CJK ideographs, kana and hangul, which take about twice the space. */
const WIDE_CHARACTER = /[\u4e00-\u9fff\u3040-\u30ff\uac00-\ud7af]/;

/** Returns the ids of the long finished replies, except the last reply if `keepLast` is set. */
export function longRepliesToCollapse(messages: Message[], keepLast: boolean): string[] {
  const replies = messages.filter((it) => it.role === 'assistant');
  if (keepLast) replies.pop();
  return replies.filter(isCollapsible).map((it) => it.id);
}

export function isLongReply(text: string): boolean {
  let weight = 0;
  for (const character of text) {
    weight += WIDE_CHARACTER.test(character) ? 2 : 1;
    if (weight >= LONG_REPLY_WEIGHT) return true;
  }
  return false;
}

function isCollapsible({ status, contentBlocks, content }: Message): boolean {
  const isFinished = status === 'complete' || status === 'stopped';
  return isFinished && !contentBlocks?.some((block) => block.type === 'committee') && isLongReply(content);
}
