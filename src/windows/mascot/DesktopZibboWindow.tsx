import { type CSSProperties, type MouseEvent, useEffect, useRef, useState } from 'react';
import { MASCOT_SIZES } from '../../../common/mascotMessages';
import { useLocale } from '../../i18n/localeStore';
import { useWindowTitle } from '../popup/useWindowTitle';
import { ActivityBar } from './ActivityBar';
import { MascotBubble } from './MascotBubble';
import { posterOf } from './mascotFilms';
import { useMascotBubble } from './useMascotBubble';
import { useMascotDrag } from './useMascotDrag';
import { useMascotMoves } from './useMascotMoves';
import { useMascotNews } from './useMascotNews';
import './DesktopZibboWindow.css';

/** How long the pointer rests on the mascot before he asks what is up: he has to look up first. */
const OFFER_DELAY_MS = 900;
/** So that he doesn't start at a pointer that only trembles. */
const RELEASE_DELAY_MS = 140;

/** The mascot on the desktop, with what the chat does below him, or a bubble to ask in. */
export function DesktopZibboWindow() {
  const { t } = useLocale();
  const stage = useRef<HTMLDivElement>(null);
  const { activity, layout } = useMascotNews();
  const { moves, tell } = useMascotMoves(stage);
  const [isPointerOver, setIsPointerOver] = useState(false);
  const bubble = useMascotBubble(isPointerOver);
  const offerTimer = useRef<number>(undefined);
  const stopOffer = () => clearTimeout(offerTimer.current);
  useWindowTitle('Quorvanel');

  const drag = useMascotDrag(bubble.openToWrite);
  const { activity: kind = 'ready', turnId = null, presentation = null } = activity ?? {};
  const { petOffsetX, petSize } = layout;

  // biome-ignore lint/correctness/useExhaustiveDependencies: it is for what the turn does, whatever the bubble does
  useEffect(() => {
    tell({ type: 'activity', activity: kind, turnId });
    // The news take the bubble's place, but never the words of somebody who is writing.
    if (bubble.isOpen && !bubble.hasFocus) bubble.close();
  }, [kind, turnId]);

  const isTouched = isPointerOver || bubble.isOpen;
  useEffect(() => {
    const timer = setTimeout(() => tell({ type: 'touched', isTouched }), isTouched ? 0 : RELEASE_DELAY_MS);
    return () => clearTimeout(timer);
  }, [isTouched, tell]);

  useEffect(() => () => clearTimeout(offerTimer.current), []);

  async function showMenu(event: MouseEvent) {
    event.preventDefault();
    stopOffer();
    // Closing it later would take the keyboard away from the menu.
    if (bubble.isOpen) bubble.close();
    const { small, medium, large } = MASCOT_SIZES;
    const labels = {
      size: t('settings.pet.size'),
      sizeSmall: t('settings.pet.size_small', { size: small }),
      sizeMedium: t('settings.pet.size_medium', { size: medium }),
      sizeLarge: t('settings.pet.size_large', { size: large }),
      resetPosition: t('settings.pet.reset_position_action'),
      openSettings: t('settings.pet.open_settings'),
      close: t('common.close'),
    };
    await window.desktopZibboAPI?.showContextMenu(labels).catch(() => {});
    setIsPointerOver(false);
  }

  return (
    <main
      className="qv-mascot"
      aria-label="Quorvanel"
      style={{ '--qv-mascot-middle': `${petOffsetX + petSize / 2}px` } as CSSProperties}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: this window has the keyboard only while its bubble is open */}
      <div
        ref={stage}
        className="qv-mascot-stage"
        data-clip={moves.reaction?.name ?? moves.clip}
        style={{ left: petOffsetX, width: petSize, height: petSize }}
        {...drag}
        onPointerDown={(event) => {
          stopOffer();
          drag.onPointerDown(event);
        }}
        onPointerEnter={() => {
          setIsPointerOver(true);
          stopOffer();
          offerTimer.current = window.setTimeout(bubble.open, OFFER_DELAY_MS);
        }}
        onPointerLeave={() => {
          setIsPointerOver(false);
          stopOffer();
        }}
        onContextMenu={showMenu}
      >
        <img src={posterOf(moves)} alt="" draggable={false} />
      </div>
      {bubble.isOpen && (
        <div {...bubble.areaProps}>
          <MascotBubble
            text={bubble.text}
            field={bubble.field}
            onTextChange={bubble.setText}
            onDismiss={bubble.close}
            onSent={() => {
              bubble.setText('');
              bubble.close();
            }}
          />
        </div>
      )}
      {!bubble.isOpen && presentation && turnId && (
        <ActivityBar presentation={presentation} target={{ conversationId: presentation.conversationId, turnId }} />
      )}
    </main>
  );
}
