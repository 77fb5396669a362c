import { type FenceOccurrence, parseCodeFences } from './codeFences';
import { outdent } from './indentation';
import { prepareMarkdownSource } from './markdownSource';

export type ArtifactType = 'html' | 'svg' | 'markdown' | 'mermaid' | 'text' | 'code';

export interface ArtifactInfo {
  lang: string;
  type: ArtifactType;
  id?: string;
  title?: string;
}

export interface ArtifactFence extends FenceOccurrence {
  artifact: ArtifactInfo;
}

type ArtifactSegment =
  { kind: 'markdown'; text: string; fenceIndexBase: number } | { kind: 'artifact'; occurrence: ArtifactFence };

/**
 * Parses an info string such as `html artifact id=page title="My page"`. Returns null if it doesn't describe an
 * artifact.
 */
export function parseArtifactFenceInfo(info: string): ArtifactInfo | null {
  const tokens = tokenizeFenceInfo(info);
  const language = tokens[0]?.key.toLowerCase();
  const isArtifact = tokens.slice(1).some((token) => token.value === null && token.key.toLowerCase() === 'artifact');
  if (!language || !isArtifact) return null;

  const attribute = (key: string) => tokens.findLast((token) => token.key.toLowerCase() === key && token.value)?.value;
  return {
    lang: language,
    type: artifactTypeOfLanguage(language),
    id: attribute('id') ?? undefined,
    title: attribute('title') ?? undefined,
  };
}

/** Curly quotes close straight ones and vice versa. Within double quotes, a single quote is an apostrophe. */
const TOKEN = /([^\s=]*)(?:=(?:["“”]([^"“”]*)["“”]?|['‘’]([^'‘’]*)['‘’]?|(\S*)))?\s*/g;

function tokenizeFenceInfo(info: string): { key: string; value: string | null }[] {
  return Array.from(info.matchAll(TOKEN), ([, key = '', ...values]) => ({
    key,
    value: values.find((value) => value !== undefined)?.trim() ?? null,
  })).filter((token) => token.key !== '' || token.value !== null);
}

export function artifactTypeOfLanguage(lang: string): ArtifactType {
  switch (lang) {
    case 'html':
    case 'svg':
    case 'markdown':
    case 'mermaid':
    case 'text':
      return lang;
    case 'md':
      return 'markdown';
    case 'txt':
    case 'plaintext':
      return 'text';
    default:
      return 'code';
  }
}

/** A quick check that saves parsing the fences of most replies. */
export function containsArtifactWord(text: string): boolean {
  return /artifact/i.test(text);
}

export function parseArtifactFences(text: string): ArtifactFence[] {
  return parseCodeFences(text).flatMap((fence) => {
    const artifact = parseArtifactFenceInfo(fence.infoString);
    return artifact ? [{ ...fence, artifact }] : [];
  });
}

/**
 * Separates finished SVG drawings and Mermaid diagrams from the text of a complete reply, to show them in its place.
 * Returns null if there are none.
 */
export function splitSettledArtifactSegments(text: string, fenceIndexBase: number): ArtifactSegment[] | null {
  return splitArtifactSegments(
    text,
    fenceIndexBase,
    ({ closed, artifact }) => closed && (artifact.type === 'svg' || artifact.type === 'mermaid'),
  );
}

/**
 * Separates drawings from the text of a growing reply. Its diagrams are still cards, but each is a text of its own: the
 * texts around it then stay on the page when the diagram replaces its card.
 */
export function splitStreamingArtifactSegments(text: string, fenceIndexBase: number): ArtifactSegment[] | null {
  return splitArtifactSegments(
    text,
    fenceIndexBase,
    ({ artifact }) => artifact.type === 'svg' || artifact.type === 'mermaid',
    ({ artifact }) => artifact.type === 'mermaid',
  );
}

export function splitArtifactSegments(
  text: string,
  fenceIndexBase: number,
  accept: (fence: ArtifactFence) => boolean,
  isCard: (fence: ArtifactFence) => boolean = () => false,
): ArtifactSegment[] | null {
  if (!containsArtifactWord(text)) return null;
  const accepted = parseArtifactFences(text).filter((fence) => fence.listIndent !== null && accept(fence));
  if (accepted.length === 0) return null;

  const lines = prepareMarkdownSource(text).split('\n');
  let outdented = 0;
  for (const { endLine, listIndent } of accepted) {
    outdented = outdentItem(lines, Math.max(endLine, outdented), listIndent ?? 0);
  }
  const segments: ArtifactSegment[] = [];
  let line = 0;
  let fenceCount = 0;
  function addMarkdown(endLine: number) {
    const markdown = lines.slice(line, endLine).join('\n');
    if (markdown.trim()) {
      segments.push({ kind: 'markdown', text: markdown, fenceIndexBase: fenceIndexBase + fenceCount });
    }
  }

  for (const fence of accepted) {
    addMarkdown(fence.startLine);
    const fenceIndex = fenceIndexBase + fence.fenceIndex;
    if (isCard(fence)) {
      const source = lines.slice(fence.startLine, fence.endLine).map((text) => outdent(text, fence.listIndent ?? 0));
      segments.push({ kind: 'markdown', text: source.join('\n'), fenceIndexBase: fenceIndex });
    } else {
      segments.push({ kind: 'artifact', occurrence: { ...fence, fenceIndex } });
    }
    line = fence.endLine;
    fenceCount = fence.fenceIndex + 1;
  }
  addMarkdown(lines.length);
  return segments;
}

/**
 * Removes the indentation of text that follows a drawing in a list item. It becomes a text of its own, in which it
 * would look like indented code.
 */
function outdentItem(lines: string[], from: number, indent: number): number {
  const prefix = ' '.repeat(indent);
  let line = from;
  for (; indent > 0 && line < lines.length; line += 1) {
    const text = lines[line] ?? '';
    if (text.trim() !== '' && !text.startsWith(prefix)) break;
    lines[line] = text.slice(indent);
  }
  return line;
}
