/** What the mascot does in its free time. The clips are named after these ids. */
const POOLS = {
  quiet: ['armchair', 'reading', 'full-belly', 'boss'],
  active: ['paddling', 'soccer', 'shrug', 'vacation', 'laughing'],
  social: ['sunglasses', 'red-wine', 'beer', 'rich'],
  rest: ['sleep-roll', 'pillow', 'bath'],
} as const;

type Category = keyof typeof POOLS;
export type LeisureId = (typeof POOLS)[Category][number];

const CATEGORIES = Object.keys(POOLS) as Category[];

/** Markov chain: the probability of each category after the previous one, which is the outer key. */
const WEIGHTS: Record<Category, Record<Category, number>> = {
  quiet: { quiet: 0, active: 0.3, social: 0.3, rest: 0.4 },
  active: { quiet: 0.5, active: 0, social: 0.15, rest: 0.35 },
  social: { quiet: 0.4, active: 0.25, social: 0, rest: 0.35 },
  rest: { quiet: 0.55, active: 0.3, social: 0.15, rest: 0 },
};

/** The last clips aren't repeated, as long as their category has others. */
const MEMORY = 5;

const DELAYS_MS = { 'cold-start': [18_000, 32_000], 'post-task': [800, 2200], repeat: [28_000, 76_000] } as const;

/** Why the mascot is asleep. This decides how soon it gets bored. */
export type SleepReason = keyof typeof DELAYS_MS;

export interface Leisure {
  seed: number;
  category: Category;
  recentIds: readonly LeisureId[];
}

export function startLeisure(seed: number): Leisure {
  return { seed: seed >>> 0, category: 'rest', recentIds: [] };
}

export function drawDelay(leisure: Leisure, reason: SleepReason): { delayMs: number; leisure: Leisure } {
  const [shortest, longest] = DELAYS_MS[reason];
  const { value, seed } = draw(leisure.seed);
  return { delayMs: Math.round(shortest + value * (longest - shortest)), leisure: { ...leisure, seed } };
}

export function drawClip(leisure: Leisure): { id: LeisureId; leisure: Leisure } {
  const first = draw(leisure.seed);
  const weights = WEIGHTS[leisure.category];
  const likely = CATEGORIES.filter((it) => weights[it] > 0);
  const sumUpTo = (index: number) => likely.slice(0, index + 1).reduce((sum, it) => sum + weights[it], 0);
  const category = likely.find((_, index) => first.value <= sumUpTo(index)) ?? (likely.at(-1) as Category);

  const all: readonly LeisureId[] = POOLS[category];
  const fresh = all.filter((id) => !leisure.recentIds.includes(id));
  const pool = fresh.length > 0 ? fresh : all;
  const second = draw(first.seed);
  const id = pool[Math.floor(second.value * pool.length)] as LeisureId;
  return { id, leisure: { seed: second.seed, category, recentIds: [...leisure.recentIds, id].slice(-MEMORY) } };
}

/** Mulberry32 random number generator: returns a value from 0 to 1 (exclusive), and the seed of the next one. */
function draw(seed: number): { value: number; seed: number } {
  const next = (seed + 0x6d2b79f5) >>> 0;
  let bits = Math.imul(next ^ (next >>> 15), next | 1);
  bits ^= bits + Math.imul(bits ^ (bits >>> 7), bits | 61);
  return { value: ((bits ^ (bits >>> 14)) >>> 0) / 2 ** 32, seed: next };
}
