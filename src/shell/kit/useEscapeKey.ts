import { useEffect, useRef } from 'react';

type Layer = { close: () => void };

const openLayers: Layer[] = [];

/**
 * Escape closes one thing at a time: the layer that opened last. Everything that closes on Escape uses this hook.
 * A control inside a layer keeps the key for itself by preventing its default or stopping it.
 */
export function useEscapeKey(onEscape: () => void, isOpen = true): void {
  const latest = useRef(onEscape);
  useEffect(() => {
    latest.current = onEscape;
  });

  useEffect(() => {
    if (!isOpen) return;
    const layer: Layer = { close: () => latest.current() };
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
  event.preventDefault();
  event.stopPropagation();
  openLayers.at(-1)?.close();
}
