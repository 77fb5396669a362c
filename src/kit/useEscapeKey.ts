import { useEffectEvent, useLayoutEffect } from 'react';

type Layer = { close: () => unknown };

const openLayers: Layer[] = [];

/**
 * Closes the layer that opened last on Escape. Everything that closes on Escape uses this hook, so that the key closes
 * one thing at a time. A control inside a layer can keep the key by preventing its default or stopping its propagation.
 * If `onEscape` returns false, the key is left to other listeners.
 */
export function useEscapeKey(onEscape: () => unknown, isOpen = true): void {
  const close = useEffectEvent(onEscape);

  // A layout effect, so that the key works as soon as the layer is visible.
  useLayoutEffect(() => {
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
  // While an input method composes text, Escape is meant for the input method.
  if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
  if (openLayers.at(-1)?.close() === false) return;
  event.preventDefault();
  event.stopPropagation();
}
