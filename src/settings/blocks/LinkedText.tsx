import { tokenizeModelDescription } from '../../render/message/modelCard/modelDescription';

/** A text whose `[label](address)` pieces are links to the outside. */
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
