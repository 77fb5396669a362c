import { formatElapsed } from '../../render/blocks/formatElapsed';
import type { CommitteeResponse } from '../committeeState';

/** Such as "386 tokens · 6.8s"; null without a count. */
export function responseFigures(response: CommitteeResponse, locale: string): string | null {
  const { usage, startedAt, completedAt } = response;
  if (!usage?.completionTokens) return null;
  const tokens = `${usage.completionTokens.toLocaleString(locale)} tokens`;
  const elapsedMs = completedAt ? Date.parse(completedAt) - Date.parse(startedAt) : Number.NaN;
  return Number.isFinite(elapsedMs) ? `${tokens} · ${formatElapsed(elapsedMs)}` : tokens;
}
