import { formatElapsed } from '../../render/blocks/formatElapsed';
import type { CommitteeResponse } from '../committeeState';

/** Returns text such as "386 tokens · 6.8s", or null without a token count. */
export function responseFigures(response: CommitteeResponse, locale: string): string | null {
  const { usage, startedAt, completedAt } = response;
  if (!usage?.completionTokens) return null;
  const tokens = `${usage.completionTokens.toLocaleString(locale)} tokens`;
  const elapsedMs = completedAt ? Date.parse(completedAt) - Date.parse(startedAt) : Number.NaN;
  return Number.isFinite(elapsedMs) ? `${tokens} · ${formatElapsed(elapsedMs)}` : tokens;
}
