import { PASTED_BLOCK_SEPARATOR } from '../chat/context/pastedBlocks';
import type { NotebookSource } from '../foundation/api/notebooksApi';
import type { ComposerBlock, PastedBlock } from '../foundation/records/pastedBlock';
import { cutText } from '../foundation/text/cutText';

const NOTEBOOK_SOURCE_MAX_CHARS = 24_000;
const NOTEBOOK_CONTEXT_MAX_CHARS = 96_000;
const NOTEBOOK_TRUNCATION_MARKER = '\n…[truncated for context budget]';

interface NotebookQuestion {
  content: string;
  pastedBlocks: PastedBlock[] | null;
  /** How many sources the question contains. */
  injectedSourceCount: number;
}

/** Divides the space for sources among texts of these lengths. Returns how many characters of each are used. */
function shareSpace(lengths: readonly number[]): number[] {
  let budget = NOTEBOOK_CONTEXT_MAX_CHARS;
  return lengths.map((length) => {
    const share = Math.max(0, Math.min(length, NOTEBOOK_SOURCE_MAX_CHARS, budget));
    budget -= share < length ? share + NOTEBOOK_TRUNCATION_MARKER.length : share;
    return share;
  });
}

/** Returns how many of the sources fit into a question. Their texts needn't be loaded. */
export function countUsedSources(sources: readonly NotebookSource[]): number {
  return shareSpace(sources.map((source) => source.char_count ?? 0)).filter((share) => share > 0).length;
}

/** Returns the texts of the sources, truncated to the limits for one source and for all. */
export function buildNotebookSourceBlocks(sources: readonly NotebookSource[]): ComposerBlock[] {
  const texts = sources.map((source) => source.extracted_text ?? '');
  const shares = shareSpace(texts.map((text) => (text.trim() ? text.length : 0)));
  return sources.flatMap(({ id, file_name: name }, index) => {
    const [text = '', share = 0] = [texts[index], shares[index]];
    if (share === 0) return [];
    const excerpt = share < text.length ? cutText(text, share) + NOTEBOOK_TRUNCATION_MARKER : text;
    const block = `<notebook-source title=${JSON.stringify(name)}>\n${excerpt}\n</notebook-source>`;
    return {
      id: `notebook-source-${id}`,
      text: block,
      lineCount: block.split('\n').length,
      charCount: block.length,
      language: 'Markdown',
      origin: 'notebook-source' as const,
      label: name,
    };
  });
}

/** Puts the sources before the question, each as a collapsible block. */
export function buildNotebookAskMessage(
  question: string,
  sources: readonly NotebookSource[],
  composerBlocks?: readonly PastedBlock[] | null,
): NotebookQuestion {
  const blocks = buildNotebookSourceBlocks(sources);
  let content = '';
  const pastedBlocks = blocks.map(({ text, ...facts }): PastedBlock => {
    const start = content.length;
    content += text + PASTED_BLOCK_SEPARATOR;
    return { ...facts, start, end: start + text.length };
  });
  const offset = content.length;
  const asked = composerBlocks ? question : question.trim();
  const ownBlocks = (composerBlocks ?? []).filter(
    ({ start, end }) => start >= 0 && start < end && end <= question.length,
  );
  for (const block of ownBlocks) {
    pastedBlocks.push({ ...block, start: block.start + offset, end: block.end + offset });
  }
  return {
    content: content + asked,
    pastedBlocks: pastedBlocks.length > 0 ? pastedBlocks : null,
    injectedSourceCount: blocks.length,
  };
}
