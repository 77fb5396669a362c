import { useEffect, useEffectEvent } from 'react';

type Layer = { close: () => unknown };

const openLayers: Layer[] = [];

/**
 * Escape closes one thing at a time: the layer that opened last. Everything that closes on Escape uses this hook.
 * A control inside a layer keeps the key for itself by preventing its default or stopping it. A layer that answers
 * false has no use for the key this time.
 */
export function useEscapeKey(onEscape: () => unknown, isOpen = true): void {
  const close = useEffectEvent(onEscape);

  useEffect(() => {
    if (!isOpen) return;
    const layer: Layer = { close: () => close() };
    if (openLayers.length === 0) document.addEventListener('keydown', closeTopLayer);
    openLayers.push(layer);
    return () => {
      openLayers.splice(openLayers.indexOf(layer), 1);
      if (openLayers.length === 0) document.removeEventListener('keydown', closeTopLayer);
    };
  }, [isOpen]);
}

function closeTopLayer(event: KeyboardEvent) {
  // While an input method composes text, Escape belongs to it.
  if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
  if (openLayers.at(-1)?.close() === false) return;
  event.preventDefault();
  event.stopPropagation();
}
