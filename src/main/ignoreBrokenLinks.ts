/**
 * Blocks links with an invalid URL such as "http://a:999999", for which the browser would leave the page for a blank
 * one.
 */
export function ignoreBrokenLinks(): void {
  navigation.addEventListener('navigate', (event) => {
    if (!URL.canParse(event.destination.url)) event.preventDefault();
  });
}
