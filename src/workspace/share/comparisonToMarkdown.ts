/*
 * Builds a Markdown document from a question, its models' answers and an optional synthesis.
 * Titles are put on one line, whereas answers are only trimmed at their ends and keep their inner
 * line breaks.
 */
import type { ComparisonCardPayload } from '../../render/message/shareCardStore';

interface Labels {
  kicker: string;
  synthesis: string;
  footer: string;
}

export function comparisonToMarkdown(
  { question, models, synthesis }: ComparisonCardPayload,
  includeSynthesis: boolean,
  labels: Labels,
): string {
  const paragraphs = [`# ${onOneLine(question)}`, `> ${labels.kicker}`];
  for (const { name, content } of models) paragraphs.push(`## ${onOneLine(name)}`, content.trim());
  // A requested synthesis is left out if the comparison has none.
  if (includeSynthesis && synthesis) {
    paragraphs.push(`## ${labels.synthesis} · ${onOneLine(synthesis.name)}`, synthesis.content.trim());
  }
  return `${[...paragraphs, '---', labels.footer].join('\n\n')}\n`;
}

function onOneLine(text: string): string {
  return text.replace(/\s+/g, ' ').trim();
}
