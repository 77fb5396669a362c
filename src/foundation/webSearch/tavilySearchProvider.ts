/*
 * Sends search queries to Tavily and turns the replies into web sources. `search` posts through
 * `send`, which handles failures of the connection, then turns an HTTP error into a readable
 * message or maps the results. The connection test runs the same path, so it fails for the same
 * reasons as a real search. Data from the service is checked field by field, since its shape is
 * not guaranteed.
 */
import { errorMessage } from '../../../common/errorMessage';
import { fieldsOf } from '../../../common/jsonObject';
import type { WebSource } from '../records/webSource';
import { domainFromUrl } from './webSources';

export const TAVILY_SEARCH_URL = 'https://api.tavily.com/search';

export type SearchDepth = 'basic' | 'advanced';

interface SearchOptions {
  maxResults: number;
  searchDepth: SearchDepth;
  signal?: AbortSignal;
}

/** Searches the web with the user's own key, for models that cannot do it themselves. */
export class TavilySearchProvider {
  readonly id = 'tavily';
  readonly displayName = 'Tavily';

  constructor(readonly apiKey: string) {}

  /**
   * Limits `maxResults` to 1 to 20, so 50 is sent as 20. A successful reply without a list of
   * results gives no sources rather than an error.
   */
  async search(query: string, { maxResults, searchDepth, signal }: SearchOptions): Promise<{ sources: WebSource[] }> {
    const reply = await this.send(
      {
        query,
        max_results: Math.min(20, Math.max(1, maxResults)),
        search_depth: searchDepth,
        include_favicon: true,
      },
      signal,
    );
    if (!reply.ok) throw new Error(await this.describeHttpError(reply));
    const { results } = (await reply.json()) as { results?: unknown };
    return { sources: Array.isArray(results) ? results.flatMap(toWebSource) : [] };
  }

  /** Returns whether a small search with this key succeeds. */
  async testConnection(): Promise<boolean> {
    try {
      await this.search('hello', { maxResults: 1, searchDepth: 'basic' });
      return true;
    } catch {
      // A rejected key, a rate limit and a broken connection all end here, so false does not prove
      // that the key is wrong.
      return false;
    }
  }

  async describeHttpError(reply: Response): Promise<string> {
    const message = messageOfStatus(reply.status);
    try {
      const { detail } = await reply.json();
      // `detail` can be the text itself or an object with the text in `error`. If neither holds
      // any text, the status message stands alone.
      const reason = trimmedText(detail) || trimmedText(detail?.error);
      return reason ? `${message}: ${reason}` : message;
    } catch {
      // A body that isn't JSON adds nothing to the status.
      return message;
    }
  }

  private async send(body: unknown, signal: AbortSignal | undefined): Promise<Response> {
    try {
      return await fetch(TAVILY_SEARCH_URL, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${this.apiKey}` },
        body: JSON.stringify(body),
        signal,
      });
    } catch (error) {
      // A cancelled search keeps its original error, so that callers can tell it from a failure. A
      // signal that timed out is reported as a network error instead.
      if (signal?.aborted && signal.reason?.name !== 'TimeoutError') throw error;
      throw new Error(`Tavily network error: ${errorMessage(error)}`);
    }
  }
}

function messageOfStatus(status: number): string {
  if (status === 401 || status === 403) return 'Tavily rejected the API key (check it in Settings → Web Search)';
  if (status === 429) return 'Tavily rate limit reached — try again shortly';
  return `Tavily API error (${status})`;
}

/** Returns an empty list for a result without a URL. */
function toWebSource(result: unknown): WebSource[] {
  const { url, title, content, favicon } = fieldsOf(result);
  // The URL is required because the domain, and through it the fallback title, comes from it.
  if (typeof url !== 'string' || url === '') return [];
  const domain = domainFromUrl(url);
  return [
    {
      url,
      domain,
      title: trimmedText(title) || domain,
      faviconUrl: trimmedText(favicon) || null,
      snippet: trimmedText(content) || null,
    },
  ];
}

/**
 * Gives an empty string for anything but text, so that callers can choose a fallback with `||`.
 */
function trimmedText(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}
