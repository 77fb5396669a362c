/** One result of a web search. */
export interface WebSource {
  url: string;
  /** The page title, else the domain. */
  title: string;
  domain: string;
  faviconUrl: string | null;
  snippet: string | null;
}
