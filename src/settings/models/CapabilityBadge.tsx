const CAPABILITY_BADGES = {
  reasoning: 'Reasoning',
  chat: 'Chat',
  code: 'Code',
  vision: 'Vision',
  fast: 'Fast',
  image: 'Image',
};

export type CapabilityName = keyof typeof CAPABILITY_BADGES;

/** Shows what a model is best at. An ability without a badge of its own is shown as "Chat". */
export function CapabilityBadge({ capability = 'chat' }: { capability?: string }) {
  const name = capability in CAPABILITY_BADGES ? (capability as CapabilityName) : 'chat';
  return (
    <span
      className="qv-badge"
      style={{ background: `var(--capability-${name}-bg)`, color: `var(--capability-${name}-fg)` }}
    >
      {CAPABILITY_BADGES[name]}
    </span>
  );
}
