import type { WebSearchStep } from '../../../foundation/records/contentBlock';
import type { WebSource } from '../../../foundation/records/webSource';

type SearchStep = Extract<WebSearchStep, { kind: 'search' }>;

/**
 * Returns the steps of a web search block with new results. They are added to the search for `query`, or to the last
 * search if there is no such search.
 */
export function mergeSearchSourcesIntoSteps(
  steps: readonly WebSearchStep[],
  sources: readonly WebSource[],
  query?: string,
): WebSearchStep[] {
  const searches = steps.filter((step): step is SearchStep => step.kind === 'search');
  const target = (query && searches.findLast((step) => step.query === query)) || searches.at(-1);
  if (!target) return [...steps, { kind: 'search', status: 'running', query, sources: [...sources] }];

  const knownUrls = new Set(target.sources.map((source) => source.url));
  const newSources = sources.filter((source) => !knownUrls.has(source.url));
  const merged: SearchStep = {
    ...target,
    query: target.query || query,
    sources: [...target.sources, ...newSources],
  };
  return steps.map((step) => (step === target ? merged : step));
}
