const LINK = /(\[[^\]]+\]\([^)]+\))/;
const LINK_PARTS = /^\[([^\]]+)\]\(([^)]+)\)$/;

/** A text whose `[label](address)` pieces are links to the outside. */
export function LinkedText({ text }: { text: string }) {
  return text.split(LINK).map((piece) => {
    const [, label, address] = LINK_PARTS.exec(piece) ?? [];
    if (!address) return piece;
    return (
      <a key={address} href={address} target="_blank" rel="noopener noreferrer" className="qv-link">
        {label}
      </a>
    );
  });
}
