import { guardDiagram } from '../../render/blocks/drawings/guardDiagram';
import { renderDiagram } from '../../render/blocks/drawings/renderDiagram';
import { sanitizeSvg } from '../../render/blocks/drawings/sanitizeSvg';
import { NOTHING_KNOWN } from '../../render/markdown/knownAddresses';
import { type ArtifactFence, splitSettledArtifactSegments } from '../../render/markdown/syntax/artifactFences';

const EXPORT_LOOK = { theme: 'default', fontFamily: 'Lato, sans-serif' } as const;

/** The HTML of drawings and diagrams, by their source. */
export type Drawings = ReadonlyMap<string, string>;

/**
 * Renders the drawings and diagrams in the texts of replies for a light page, except those that `drawings` has already.
 * Leaves out those with errors, whose source is then exported.
 */
export async function addDrawings(drawings: Map<string, string>, texts: readonly string[]): Promise<void> {
  const segments = texts.flatMap((text) => splitSettledArtifactSegments(text, 0) ?? []);
  for (const segment of segments) {
    if (segment.kind !== 'artifact' || drawings.has(segment.occurrence.content)) continue;
    const html = await renderDrawing(segment.occurrence).catch(() => null);
    if (html) drawings.set(segment.occurrence.content, html);
  }
}

async function renderDrawing({ artifact, content }: ArtifactFence): Promise<string | null> {
  if (artifact.type === 'mermaid') {
    // The renderer measures the labels, so their font has to be there.
    await document.fonts.load('16px Lato');
    return guardDiagram(await renderDiagram(content.trim(), EXPORT_LOOK), NOTHING_KNOWN);
  }
  const svg = sanitizeSvg(content);
  return svg && `<img alt="" src="data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}">`;
}
