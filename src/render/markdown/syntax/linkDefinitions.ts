import { looksLikeAddress, readAddress, readTitle } from './linkTargets';

/** A line such as `[label]: address "title"`, to which links in the text refer by the label. */
export interface LinkDefinition {
  /** Normalized by `linkLabel`. */
  label: string;
  address: string;
  title: string | null;
}

const LABEL = /^\s*\[((?:\\.|[^\\[\]]){1,999})\]:/s;

/** Normalizes a label: letter case and the kind of white space don't matter. */
export function linkLabel(label: string): string {
  return label.trim().replace(/\s+/g, ' ').toLowerCase().toUpperCase();
}

/** Removes the definitions from the beginning of a paragraph. Returns them and the rest of its text. */
export function takeLinkDefinitions(lines: readonly string[]): { text: string; definitions: LinkDefinition[] } {
  let text = lines.join('\n').trim();
  const definitions: LinkDefinition[] = [];
  while (text.startsWith('[')) {
    const found = readDefinition(text);
    if (!found) break;
    definitions.push(found.definition);
    text = text.slice(found.end).trimStart();
  }
  return { text, definitions };
}

function readDefinition(text: string): { definition: LinkDefinition; end: number } | null {
  const match = LABEL.exec(text);
  const label = linkLabel(match?.[1] ?? '');
  if (!match || label === '') return null;
  const { address, end } = readAddress(text, match[0].length);
  const title = readTitle(text, end);
  if (title && isLineEnd(text, title.end))
    return { definition: { label, address, title: title.title }, end: title.end };
  // "[Note]: important" isn't a link definition.
  if (!looksLikeAddress(address) || !isLineEnd(text, end)) return null;
  return { definition: { label, address, title: null }, end };
}

function isLineEnd(text: string, from: number): boolean {
  const newline = text.indexOf('\n', from);
  return text.slice(from, newline < 0 ? undefined : newline).trim() === '';
}
