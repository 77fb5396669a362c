type DiagramRenderer = typeof import('mermaid').default;

let loading: Promise<DiagramRenderer> | undefined;
let renderCount = 0;

/** Lazy loading: the renderer is large, so it loads with the first diagram. */
export function loadDiagramRenderer(): Promise<DiagramRenderer> {
  loading ??= import('mermaid').then((module) => module.default);
  return loading;
}

/**
 * Resolves to the SVG of a diagram in the colours of the current theme. Rejects with the renderer's message if the text
 * is invalid.
 */
export async function renderDiagram(text: string): Promise<string> {
  const renderer = await loadDiagramRenderer();
  renderer.initialize({
    startOnLoad: false,
    securityLevel: 'strict',
    suppressErrorRendering: true,
    theme: document.documentElement.dataset.theme === 'dark' ? 'dark' : 'default',
    fontFamily: getComputedStyle(document.documentElement).getPropertyValue('--font-sans').trim(),
  });
  await renderer.parse(text);
  renderCount += 1;
  const { svg } = await renderer.render(`qv-mermaid-${renderCount}`, text);
  return svg.replace(/^<svg[^>]*>/, withoutRole);
}

/** Removes the role of an image. Without a name, screen readers would skip the image. Now they read its texts. */
function withoutRole(svgTag: string): string {
  return svgTag.replace(/ (?:role|aria-roledescription)="[^"]*"/g, '');
}
