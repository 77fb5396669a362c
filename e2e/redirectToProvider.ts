import type { Page } from 'playwright-core';

/**
 * Redirects the page's requests to port 8080, the only one that its content policy allows for a local model server. A
 * real server may be running there.
 */
export function redirectToProvider(page: Page, provider: { url: string }): Promise<unknown> {
  return page.route('http://localhost:8080/**', (route) => {
    const { pathname } = new URL(route.request().url());
    return route.continue({ url: provider.url + pathname });
  });
}
