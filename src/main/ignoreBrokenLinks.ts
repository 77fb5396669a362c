/** The browser leaves the page for a blank one when a link has an address that can't be read, such as "http://a:999999". */
export function ignoreBrokenLinks(): void {
  navigation.addEventListener('navigate', (event) => {
    if (!URL.canParse(event.destination.url)) event.preventDefault();
  });
}
