import type { CSSProperties, ReactNode, RefObject } from 'react';

interface ModelProfileCard {
  triggerProps: {
    ref: RefObject<HTMLElement | null>;
    onMouseEnter(): void;
    onMouseLeave(): void;
    style: CSSProperties;
  };
  /** Goes anywhere in the output; it is drawn above the page. */
  cardElement: ReactNode;
}

/** Shows who a model is while the pointer rests on its name. */
export function useModelProfileCard(
  _modelId: string | null,
  _options: { identityRootRef?: RefObject<HTMLElement | null> } = {},
): ModelProfileCard {
  throw new Error('useModelProfileCard is not built yet');
}
