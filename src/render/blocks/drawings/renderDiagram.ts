import { type DiagramLook, diagramLook } from './diagramLook';
import { thinOutDates } from './thinOutDates';

type DiagramRenderer = typeof import('mermaid').default;

let loading: Promise<DiagramRenderer> | undefined;
let renderCount = 0;

/** Lazy loading: the renderer is large, so it loads with the first diagram. */
export function loadDiagramRenderer(): Promise<DiagramRenderer> {
  loading ??= import('mermaid').then((module) => module.default);
  return loading;
}

let last: Promise<unknown> = Promise.resolve();

export interface DiagramOptions {
  /** By default, the colours and the font of the page. */
  look?: DiagramLook;
  /** The available width in px, which a Gantt chart fills. All others are as wide as their content. */
  width?: number;
}

/** Whether the diagram has to be rendered again for another width. Scaled, its texts could be too small to read. */
export function fillsWidth(text: string): boolean {
  return /^\s*gantt\b/m.test(text);
}

/**
 * Resolves to the SVG of a diagram. Rejects with the renderer's message if the text is invalid. Renders one diagram
 * after the other, because the renderer has a single configuration.
 */
export function renderDiagram(text: string, options: DiagramOptions = {}): Promise<string> {
  const drawn = last.then(() => draw(text, options));
  last = drawn.catch(() => {});
  return drawn;
}

async function draw(
  text: string,
  { look = diagramLook(document.documentElement), width }: DiagramOptions,
): Promise<string> {
  const renderer = await loadDiagramRenderer();
  renderer.initialize({
    startOnLoad: false,
    securityLevel: 'strict',
    suppressErrorRendering: true,
    gantt: { useWidth: width },
    ...look,
  });
  await renderer.parse(text);
  renderCount += 1;
  const { svg } = await renderer.render(`qv-mermaid-${renderCount}`, text);
  const aligned = svg.replace(/^<svg[^>]*>/, (tag) => withOwnWidth(withoutRole(tag)));
  return fillsWidth(text) ? thinOutDates(aligned) : aligned;
}

/** Removes the role of an image. Without a name, screen readers would skip the image. Now they read its texts. */
function withoutRole(svgTag: string): string {
  return svgTag.replace(/ (?:role|aria-roledescription)="[^"]*"/g, '');
}

/** Replaces `width="100%"`, with which a diagram has no width of its own that a page could align. */
function withOwnWidth(svgTag: string): string {
  const width = /max-width: ?([\d.]+)px;?/.exec(svgTag);
  return width ? svgTag.replace(width[0], '').replace('width="100%"', `width="${width[1]}"`) : svgTag;
}
