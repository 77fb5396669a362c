type DiagramRenderer = typeof import('mermaid').default;

let loading: Promise<DiagramRenderer> | undefined;
let renderCount = 0;

/** Lazy loading: the renderer is large, so the first diagram loads it. */
export function loadDiagramRenderer(): Promise<DiagramRenderer> {
  loading ??= import('mermaid').then((module) => module.default);
  return loading;
}

/** The SVG of a diagram for the theme of the page; rejects with the renderer's message when the text is wrong. */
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

/** As a picture without a name, a diagram would be silent to screen readers; so its texts are read. */
function withoutRole(svgTag: string): string {
  return svgTag.replace(/ (?:role|aria-roledescription)="[^"]*"/g, '');
}
