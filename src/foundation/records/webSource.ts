/** One result of a web search. */
export interface WebSource {
  url: string;
  /** The page title, or the domain if there is none. */
  title: string;
  domain: string;
  faviconUrl: string | null;
  snippet: string | null;
}
