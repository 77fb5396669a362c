import type { KnownAddresses } from '../../markdown/knownAddresses';

/**
 * Makes the links of a diagram open outside the app's window, and holds back images from URLs that the model made up.
 */
export function guardDiagram(svg: string, known: Pick<KnownAddresses, 'has'>): string {
  if (!/<(?:a|image) /.test(svg)) return svg;
  const { content } = Object.assign(document.createElement('template'), { innerHTML: svg });
  for (const link of content.querySelectorAll('a')) {
    link.setAttribute('target', '_blank');
    link.setAttribute('rel', 'noopener noreferrer');
  }
  for (const image of content.querySelectorAll('image')) {
    const address = image.getAttribute('href') ?? '';
    if (!address.startsWith('data:') && !known.has(address)) image.replaceWith(holdImage(image, address));
  }
  return content.firstElementChild?.outerHTML ?? '';
}

/** Returns a frame of the same size with the name of the host. The view shows the image when the user clicks it. */
function holdImage(image: Element, address: string): Element {
  const element = (name: string, attributes: Record<string, string>, content: (string | Element)[] = []) => {
    const created = document.createElementNS('http://www.w3.org/2000/svg', name);
    for (const [key, value] of Object.entries(attributes)) created.setAttribute(key, value);
    created.append(...content);
    return created;
  };
  const [x = 0, y = 0, width = 0, height = 0] = ['x', 'y', 'width', 'height'].map((it) =>
    Number(image.getAttribute(it)),
  );
  const frame = element('rect', { x: `${x}`, y: `${y}`, width: `${width}`, height: `${height}`, rx: '4' });
  const host = element('text', { x: `${x + width / 2}`, y: `${y + height / 2}` }, [
    URL.parse(address)?.host ?? address,
  ]);
  const button = { class: 'qv-held-picture', 'data-image': address, role: 'button', tabindex: '0' };
  return element('g', button, [element('title', {}, [address]), frame, host]);
}
