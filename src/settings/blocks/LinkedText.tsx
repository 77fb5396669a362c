import { tokenizeModelDescription } from '../../render/message/modelCard/modelDescription';

/** Renders a text whose `[label](url)` parts are external links. */
export function LinkedText({ text }: { text: string }) {
  return tokenizeModelDescription(text).map((part) =>
    part.type === 'text' ? (
      part.value
    ) : (
      <a key={part.url} href={part.url} target="_blank" rel="noopener noreferrer" className="qv-link">
        {part.text}
      </a>
    ),
  );
}
