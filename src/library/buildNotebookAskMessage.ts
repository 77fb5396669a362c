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

/** Returns the texts of the sources, truncated to the limits for one source and for all. */
export function buildNotebookSourceBlocks(sources: readonly NotebookSource[]): ComposerBlock[] {
  let budget = NOTEBOOK_CONTEXT_MAX_CHARS;
  return sources.flatMap(({ id, file_name: name, extracted_text: extractedText }) => {
    const text = extractedText ?? '';
    if (!text.trim() || budget <= 0) return [];
    const cap = Math.min(NOTEBOOK_SOURCE_MAX_CHARS, budget);
    const excerpt = text.length > cap ? cutText(text, cap) + NOTEBOOK_TRUNCATION_MARKER : text;
    budget -= excerpt.length;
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
