/*
 * Turns a comparison of model answers into one Markdown document. It collects a heading, a quoted
 * kicker, a section per model and, on request, the synthesis, then joins them with blank lines
 * above a footer.
 */
import { closeMarkdown } from '../../render/markdown/closeMarkdown';
import type { ComparisonCardPayload } from '../../render/message/actions/shareCardStore';

interface Labels {
  kicker: string;
  synthesis: string;
  footer: string;
}

export function buildCommitteeMarkdown(
  { question, models, synthesis }: ComparisonCardPayload,
  includeSynthesis: boolean,
  labels: Labels,
): string {
  const paragraphs = [`# ${collapseWhitespace(question)}`, `> ${labels.kicker}`];
  for (const { name, content } of models) paragraphs.push(...section(collapseWhitespace(name), content));
  if (includeSynthesis && synthesis) {
    paragraphs.push(...section(`${labels.synthesis} · ${collapseWhitespace(synthesis.name)}`, synthesis.content));
  }
  return `${[...paragraphs, '---', labels.footer].join('\n\n')}\n`;
}

function section(title: string, content: string): string[] {
  return [`## ${title}`, closeMarkdown(content.trim())];
}

/**
 * A Markdown heading ends at the line break, so "Which\ncheese? " has to become "Which cheese?".
 */
function collapseWhitespace(text: string): string {
  return text.replace(/\s+/g, ' ').trim();
}
