import { type FocusEvent, type MouseEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import type { ModelDescriptor } from '../../../foundation/records/model';
import { usePlace } from '../../../kit/menus/useFloatingMenu';
import { getModelDescription, tokenizeModelDescription } from '../../../render/message/modelCard/modelDescription';
import './useModelDescriptionCard.css';

const SHOW_DELAY_MS = 150;
const HIDE_DELAY_MS = 400;
const GAP = 8;

interface Shown {
  modelId: string;
  row: Element;
}

export interface ModelRowHover {
  onMouseEnter(event: MouseEvent<Element>): void;
  onMouseLeave(): void;
  onFocus(event: FocusEvent<Element>): void;
  onBlur(): void;
  'aria-describedby': string | undefined;
}

/**
 * Shows a model's description beside its row, for the row under the pointer or with the focus. All rows of a menu share
 * one card.
 */
export function useModelDescriptionCard(): { hoverOf: (model: ModelDescriptor) => ModelRowHover; card: ReactNode } {
  const [shown, setShown] = useState<Shown | null>(null);
  const timer = useRef<number | undefined>(undefined);
  const id = useId();
  useEffect(() => () => clearTimeout(timer.current), []);

  function showAfter(delayMs: number, next: Shown | null) {
    clearTimeout(timer.current);
    timer.current = window.setTimeout(() => setShown(next), delayMs);
  }
  const hideSoon = () => showAfter(HIDE_DELAY_MS, null);
  function showSoon(modelId: string, row: Element) {
    if (shown?.modelId !== modelId) setShown(null);
    showAfter(SHOW_DELAY_MS, { modelId, row });
  }

  const description = shown && getModelDescription(shown.modelId);
  return {
    hoverOf: ({ id: modelId }) => ({
      onMouseEnter: ({ currentTarget }) => showSoon(modelId, currentTarget),
      onMouseLeave: hideSoon,
      // Only for the keyboard, because a click also focuses the row.
      onFocus: ({ currentTarget }) => currentTarget.matches(':focus-visible') && showSoon(modelId, currentTarget),
      onBlur: hideSoon,
      'aria-describedby': shown?.modelId === modelId ? id : undefined,
    }),
    card: description && (
      <ModelDescriptionTooltip
        id={id}
        text={description}
        row={shown.row}
        onMouseEnter={() => clearTimeout(timer.current)}
        onMouseLeave={hideSoon}
      />
    ),
  };
}

interface ModelDescriptionTooltipProps {
  id: string;
  text: string;
  row: Element;
  onMouseEnter: () => void;
  onMouseLeave: () => void;
}

function ModelDescriptionTooltip({ id, text, row, ...hover }: ModelDescriptionTooltipProps) {
  const card = useRef<HTMLDivElement>(null);
  usePlace(card, row, { side: 'beside', align: 'center', gap: GAP });

  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: it only stays open under the pointer
    <div
      ref={card}
      id={id}
      className="qv-model-description"
      onMouseDown={(event) => event.stopPropagation()}
      {...hover}
    >
      {tokenizeModelDescription(text).map((part, index) =>
        part.type === 'text' ? (
          part.value
        ) : (
          // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one text
          <a key={index} href={part.url} target="_blank" rel="noopener noreferrer">
            {part.text}
          </a>
        ),
      )}
    </div>,
    document.body,
  );
}
