type DiagramRenderer = typeof import('mermaid').default;

let loading: Promise<DiagramRenderer> | undefined;
let renderCount = 0;

/** The renderer is large, so the first diagram loads it. */
export function loadDiagramRenderer(): Promise<DiagramRenderer> {
  loading ??= import('mermaid').then((module) => module.default);
  return loading;
}

/** The SVG of a diagram in the colours of the page; rejects with the renderer's message when the text is wrong. */
export async function renderDiagram(text: string): Promise<string> {
  const renderer = await loadDiagramRenderer();
  renderer.initialize({
    startOnLoad: false,
    securityLevel: 'strict',
    suppressErrorRendering: true,
    theme: 'base',
    themeVariables: pageColours(),
    fontFamily: pageValue('--font-sans'),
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

function pageColours(): Record<string, string | boolean> {
  const line = pageValue('--text-tertiary');
  return {
    darkMode: document.documentElement.dataset.theme === 'dark',
    background: pageValue('--bg-primary'),
    mainBkg: pageValue('--bg-secondary'),
    primaryColor: pageValue('--bg-secondary'),
    primaryTextColor: pageValue('--text-primary'),
    primaryBorderColor: line,
    secondaryColor: pageValue('--brand-soft'),
    tertiaryColor: pageValue('--bg-tertiary'),
    lineColor: line,
    textColor: pageValue('--text-primary'),
  };
}

function pageValue(name: string): string {
  return getComputedStyle(document.documentElement).getPropertyValue(name).trim();
}
