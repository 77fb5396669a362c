import type { Memory, MemoryCategory } from '../../foundation/records/memory';

/** Relevant to every question. */
const STABLE_MEMORY_CATEGORIES: readonly MemoryCategory[] = ['about_you', 'communication', 'preferences'];
const STABLE_MEMORY_CAP = 6;
const RELEVANT_MEMORY_CAP = 6;
const RELEVANCE_THRESHOLD = 0.2;
const MIN_TOKEN_LENGTH = 3;

const RELEVANCE_STOP_WORDS = new Set(
  `the and for you your with that this are was were have has had not but can could should would what when where which
  who how why does did from into about please help want need like just
  什么 怎么 怎样 如何 为何 可以 帮我 请问 一下 一个 我们 你们 他们 这个 那个 现在 时候 不是 没有`.split(/\s+/),
);

const IDEOGRAPH = /[\u3400-\u4dbf\u4e00-\u9fff]/;

/** Returns the newest stable memories, then those that share the most words with the user's text. */
export function selectRelevantMemories(newestFirst: readonly Memory[], latestUserText: string): Memory[] {
  const isStable = (memory: Memory) => STABLE_MEMORY_CATEGORIES.includes(memory.category);
  const stable = newestFirst.filter(isStable).slice(0, STABLE_MEMORY_CAP);
  const wanted = relevanceTokens(latestUserText);
  const relevant = newestFirst
    .filter((memory) => !isStable(memory))
    .map((memory) => ({ memory, score: relevanceScore(memory.content, wanted) }))
    .filter(({ score }) => score >= RELEVANCE_THRESHOLD)
    .sort((a, b) => b.score - a.score)
    .slice(0, RELEVANT_MEMORY_CAP);
  return [...stable, ...relevant.map(({ memory }) => memory)];
}

/** Returns the share of the content's tokens that are in `wanted`. */
function relevanceScore(content: string, wanted: ReadonlySet<string>): number {
  const tokens = relevanceTokens(content);
  return tokens.size === 0 ? 0 : [...tokens].filter((token) => wanted.has(token)).length / tokens.size;
}

/** Returns the words of at least three characters, and bigrams of Chinese characters, because Chinese has no spaces. */
export function relevanceTokens(text: string): Set<string> {
  const words = text.toLowerCase().split(/[^\p{L}\p{N}]+/u);
  const tokens = words.flatMap((word) => {
    const runs = word.match(/[\u3400-\u4dbf\u4e00-\u9fff]+|[^\u3400-\u4dbf\u4e00-\u9fff]+/g) ?? [];
    return runs.flatMap((run) => {
      if (IDEOGRAPH.test(run)) return neighbouringPairs(run);
      return run.length >= MIN_TOKEN_LENGTH ? [run] : [];
    });
  });
  return new Set(tokens.filter((token) => !RELEVANCE_STOP_WORDS.has(token)));
}

function neighbouringPairs(ideographs: string): string[] {
  return Array.from({ length: ideographs.length - 1 }, (_, index) => ideographs.slice(index, index + 2));
}
