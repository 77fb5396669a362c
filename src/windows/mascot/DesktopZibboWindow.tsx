/*
 * Shows the mascot's picture, with the speech bubble or the current activity when there is one,
 * and reports the events that choose its film. News brings the activity and the layout, and the
 * pointer hook tells whether the pointer is on the mascot. Effects turn both into `tell` calls,
 * and a pointer that rests long enough opens the bubble. The handlers for the menu and for a press
 * test the pixel under the pointer first, then cancel the pending offer of the bubble.
 */
import { type CSSProperties, type MouseEvent, useEffect, useRef } from 'react';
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
import { useMascotPointer } from './useMascotPointer';
import './DesktopZibboWindow.css';

/** How long the pointer rests on the mascot before the bubble opens. The mascot has to look up first. */
const OFFER_DELAY_MS = 900;
/** Debounce: ignores a pointer that leaves the mascot for a shorter time. */
const RELEASE_DELAY_MS = 140;

/** The mascot on the desktop. Below it is the current turn, or a bubble with a field for a question. */
export function DesktopZibboWindow() {
  const { t } = useLocale();
  const stage = useRef<HTMLDivElement>(null);
  const { activity, layout } = useMascotNews();
  const canvas = useRef<HTMLCanvasElement>(null);
  const { moves, tell } = useMascotMoves(canvas);
  const pointer = useMascotPointer(stage);
  const { isOnMascot, ignorePointer } = pointer;
  const bubble = useMascotBubble(isOnMascot, ignorePointer);
  const offerTimer = useRef<number>(undefined);
  const stopOffer = () => clearTimeout(offerTimer.current);
  useWindowTitle('Quorvanel');

  const drag = useMascotDrag(bubble.openToWrite);
  // Without an activity, the mascot counts as `ready` and has no turn.
  const { activity: kind = 'ready', turnId = null, presentation = null } = activity ?? {};
  const { petOffsetX, petSize } = layout;

  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the turn changes, not when the bubble does
  useEffect(() => {
    // The turn is a dependency as well, so a new turn of the same kind is still reported.
    tell({ type: 'activity', activity: kind, turnId });
    // The activity replaces the bubble, unless the user is writing in it.
    if (bubble.isOpen && !bubble.isInUse) bubble.close();
  }, [kind, turnId]);

  const openBubble = bubble.open;
  useEffect(() => {
    if (isOnMascot) offerTimer.current = window.setTimeout(openBubble, OFFER_DELAY_MS);
    // A pointer that leaves before the 900 ms are over ends up here, so merely passing over the
    // mascot opens no bubble.
    return () => clearTimeout(offerTimer.current);
  }, [isOnMascot, openBubble]);

  // An open bubble counts as a touch, so the mascot keeps looking up while the pointer moves from
  // it to the bubble.
  const isTouched = isOnMascot || bubble.isOpen;
  useEffect(() => {
    // A touch is told without delay, a release after 140 ms. If the pointer is back after 100 ms,
    // the cleanup has cancelled the release, and the mascot doesn't lie down in between.
    const timer = setTimeout(() => tell({ type: 'touched', isTouched }), isTouched ? 0 : RELEASE_DELAY_MS);
    return () => clearTimeout(timer);
  }, [isTouched, tell]);

  async function showMenu(event: MouseEvent) {
    // Comes before the hit test, so that the browser's own menu stays closed beside the mascot
    // too.
    event.preventDefault();
    if (!pointer.hits(event)) return;
    // The timer may still be running, and would open the bubble while the menu is up.
    stopOffer();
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
    // A failed call is swallowed, so that the pointer is still ignored afterwards.
    await window.desktopZibboAPI?.showContextMenu(labels).catch(() => {});
    ignorePointer();
  }

  const hasActivity = !bubble.isOpen && presentation && turnId;
  const classes = [
    'desktop-zibbo',
    `desktop-zibbo--${moves.reaction?.name ?? moves.clip}`,
    hasActivity && 'desktop-zibbo--with-activity',
    bubble.isOpen && 'desktop-zibbo--with-quick-ask',
  ];
  return (
    <main
      className={classes.filter(Boolean).join(' ')}
      aria-label="Quorvanel"
      style={{ '--qv-mascot-middle': `${petOffsetX + petSize / 2}px` } as CSSProperties}
      onContextMenu={showMenu}
      {...pointer.areaProps}
    >
      <div
        ref={stage}
        className="desktop-zibbo__pet-stage"
        style={{ left: petOffsetX, width: petSize, height: petSize }}
        {...drag}
        onPointerDown={(event) => {
          if (!pointer.hits(event)) return;
          stopOffer();
          // This prop replaces the handler from the `drag` spread above it, so the press has to be
          // passed on here.
          drag.onPointerDown(event);
        }}
      >
        <img src={posterOf(moves)} alt="" draggable={false} />
        <canvas ref={canvas} />
      </div>
      {bubble.isOpen && (
        <div className="desktop-zibbo__quick-ask" {...bubble.areaProps}>
          <MascotBubble
            text={bubble.text}
            field={bubble.field}
            onTextChange={bubble.setText}
            onDismiss={bubble.close}
            onSent={() => {
              // The text outlives the bubble, so without this the sent question would be back at
              // the next opening.
              bubble.setText('');
              bubble.close();
            }}
          />
        </div>
      )}
      {hasActivity && (
        <ActivityBar presentation={presentation} target={{ conversationId: presentation.conversationId, turnId }} />
      )}
    </main>
  );
}
