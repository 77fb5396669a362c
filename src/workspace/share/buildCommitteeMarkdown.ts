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
  for (const { name, content } of models) paragraphs.push(`## ${collapseWhitespace(name)}`, content.trim());
  if (includeSynthesis && synthesis) {
    paragraphs.push(`## ${labels.synthesis} · ${collapseWhitespace(synthesis.name)}`, synthesis.content.trim());
  }
  return `${[...paragraphs, '---', labels.footer].join('\n\n')}\n`;
}

function collapseWhitespace(text: string): string {
  return text.replace(/\s+/g, ' ').trim();
}
