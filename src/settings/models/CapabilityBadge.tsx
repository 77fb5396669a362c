const CAPABILITY_BADGES = {
  reasoning: 'Reasoning',
  chat: 'Chat',
  code: 'Code',
  vision: 'Vision',
  fast: 'Fast',
  image: 'Image',
};

export type CapabilityName = keyof typeof CAPABILITY_BADGES;

/** What a model is best at. An ability that has no badge counts as chat. */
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
