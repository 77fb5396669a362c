import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type {
  DesktopZibboLayout,
  DesktopZibboPreferences,
  MascotActivity,
  MascotActivityTarget,
  MascotMenuLabels,
  ScreenPoint,
} from '../../common/bridge/payloads';
import { fieldsOf } from '../../common/jsonObject';
import { type LocaleInfo, SUPPORTED_LOCALES } from '../../common/locales';
import {
  DEFAULT_MASCOT_SIZE,
  isDesktopZibboSize,
  MASCOT_SIZES,
  parseDesktopZibboActivityTarget,
  parseDesktopZibboActivityUpdate,
  parseDesktopZibboQuickAsk,
} from '../../common/mascotMessages';
import type { HostChannels } from '../hostChannels';
import type { MainWindowLeaseGuard } from '../mainWindowLease';
import type { MenuItem, Platform } from '../platform/platform';
import type { HostWindows } from '../windows/hostWindows';
import type { DesktopSession } from './desktopSessionIpc';
import { createMascotActivities } from './mascotActivities';
import { clampInto, defaultPosition, placeDesktopZibboWindow, restorePosition } from './mascotPlace';
import { displayNearest } from './placePopup';

const COORDINATE_MAX = 1_000_000;
const MENU_LABEL = /^\P{Cc}{1,80}$/u;
const FINAL_INDICATORS = ['done', 'error', 'stopped'];

export interface Mascot {
  /** What the tray does. */
  show(): Promise<void>;
  /** The language of the interface, which the main window tells with his preferences. */
  getLocale(): LocaleInfo['code'];
  onLocaleChange(listener: () => void): void;
}

/**
 * The mascot on the desktop: it shows what the chat does, wherever the user is. The main window says how it is to look,
 * and what goes on.
 */
export function registerMascot(host: {
  channels: Pick<HostChannels, 'answer' | 'receive'>;
  platform: Pick<Platform, 'app' | 'screen' | 'power'>;
  windows: HostWindows;
  session: DesktopSession;
  mainLease: Pick<MainWindowLeaseGuard, 'onRevoke'>;
  leaveQuickAsk(): void;
}): Mascot {
  const { channels, platform, windows, session, mainLease, leaveQuickAsk } = host;
  const { screen, power } = platform;
  const positionFile = join(platform.app.userDataFolder, 'desktop-zibbo-state.json');
  /** What the user has chosen at the mascot while there was no main window to save it. */
  const choiceFile = join(platform.app.userDataFolder, 'desktop-zibbo-choice.json');
  const fromMain = (label: string) => ({ from: ['main'], label }) as const;
  const fromMascot = (label: string) => ({ from: ['desktop-zibbo'], label }) as const;

  let preferences: DesktopZibboPreferences = {
    enabled: false,
    size: DEFAULT_MASCOT_SIZE,
    showActivity: true,
    locale: 'en',
  };
  /** Of the mascot's square. Unknown until the mascot is first shown. */
  let position: ScreenPoint | undefined;
  let layout: DesktopZibboLayout = { petOffsetX: 0, petSize: DEFAULT_MASCOT_SIZE, revision: 0 };
  let isBubbleOpen = false;
  let drag: { pointerStart: ScreenPoint; logicalStart: ScreenPoint } | undefined;
  /** Why nobody can see the mascot now. */
  const absences = new Set<'asleep' | 'locked'>();
  let pendingTarget: MascotActivityTarget | null = null;

  const activities = createMascotActivities(() => {
    relayoutDesktopZibboWindow();
    windows.send('desktop-zibbo', 'desktop-zibbo:activity-changed', currentActivity());
  });

  const isShown = () => preferences.enabled && absences.size === 0;

  function currentActivity(): MascotActivity {
    const { presentation, ...activity } = activities.current();
    const isBarShown = isShown() && preferences.showActivity;
    return { ...activity, presentation: isBarShown ? presentation : null, locale: preferences.locale };
  }

  function clearMascotActivity(): void {
    pendingTarget = null;
    activities.clear();
  }
  mainLease.onRevoke(clearMascotActivity);

  // The window and its place

  windows.onCreated('desktop-zibbo', (window) => {
    relayoutDesktopZibboWindow();
    window.on('first-paint', () => {
      if (isShown()) window.showInactive();
    });
    window.on('closed', () => {
      savePosition();
      isBubbleOpen = false;
      drag = undefined;
    });
  });

  windows.onCreated('main', () => {
    const choice = takeChoice(choiceFile);
    if (!choice) return;
    windows.send('main', 'desktop-zibbo:enabled-changed', choice.enabled);
    windows.send('main', 'desktop-zibbo:size-changed', choice.size);
  });

  /** Fits the window to what it shows. The point says which display it belongs to; default: the mascot's middle. */
  function relayoutDesktopZibboWindow(point?: ScreenPoint): void {
    const window = windows.get('desktop-zibbo');
    if (!window || !position) return;
    const { size } = preferences;
    const below = isBubbleOpen ? 'bubble' : currentActivity().presentation ? 'bar' : null;
    const nearest = point ?? middleOf(position, size);
    const place = placeDesktopZibboWindow(screen.displays, position, nearest, { size, below });
    const { bounds, petOffsetX, mouseParts } = place;
    if (point) position = { x: bounds.x + petOffsetX, y: bounds.y };
    if (petOffsetX !== layout.petOffsetX || size !== layout.petSize) {
      layout = { petOffsetX, petSize: size, revision: layout.revision + 1 };
      windows.send('desktop-zibbo', 'desktop-zibbo:layout-changed', layout);
    }
    const { x, y, width, height } = window.bounds;
    if (x !== bounds.x || y !== bounds.y || width !== bounds.width || height !== bounds.height) {
      window.setBounds(bounds);
    }
    window.setMouseParts(mouseParts);
  }

  /** Brings the whole mascot back onto its display, whose size or its own has changed. */
  function reclampDesktopZibboWindow(): void {
    if (!position) return;
    const { size } = preferences;
    const { workArea } = displayNearest(screen.displays, middleOf(position, size));
    position = clampInto(workArea, position, size, size);
    relayoutDesktopZibboWindow();
  }
  screen.on('changed', reclampDesktopZibboWindow);

  async function findPosition(): Promise<ScreenPoint> {
    const saved = readPosition(positionFile);
    return (
      (saved && restorePosition(screen.displays, saved, preferences.size)) ??
      defaultPosition(screen.displays, await screen.pointer(), preferences.size)
    );
  }

  function savePosition(): void {
    if (!position) return;
    try {
      writeFileSync(positionFile, JSON.stringify(position));
    } catch {
      // The mascot then stands at its first place next time.
    }
  }

  let handleLocaleChange = () => {};

  async function applyDesktopZibboPreferences(next: DesktopZibboPreferences): Promise<void> {
    const hasNewLocale = next.locale !== preferences.locale;
    const isToldAnew = hasNewLocale || next.showActivity !== preferences.showActivity;
    preferences = next;
    if (hasNewLocale) handleLocaleChange();
    if (!next.enabled) {
      clearMascotActivity();
      windows.close('desktop-zibbo');
      return;
    }
    if (isToldAnew) activities.republishMascotActivity();
    if (windows.get('desktop-zibbo')) {
      reclampDesktopZibboWindow();
      return;
    }
    if (!(await screen.canShowTransparency())) {
      console.log('[desktop] This desktop cannot show the mascot: it has no transparent windows');
      return;
    }
    position ??= await findPosition();
    if (preferences.enabled) windows.getOrCreate('desktop-zibbo');
  }

  channels.answer('desktop-zibbo:update-preferences', fromMain('Desktop Zibbo preferences'), async (wanted) => {
    const next = parsePreferences(wanted);
    if (!next) throw new Error('Invalid Desktop Zibbo preferences');
    await applyDesktopZibboPreferences(next);
    return { success: true };
  });

  async function resetPosition(): Promise<boolean> {
    const pointer = await screen.pointer();
    if (!preferences.enabled || !windows.get('desktop-zibbo')) return false;
    position = defaultPosition(screen.displays, pointer, preferences.size);
    savePosition();
    relayoutDesktopZibboWindow();
    return true;
  }
  channels.answer('desktop-zibbo:reset-position', fromMain('Desktop Zibbo positioning'), async () => ({
    success: await resetPosition(),
  }));

  channels.answer('desktop-zibbo:get-layout', fromMascot('Desktop Zibbo layout'), () => layout);

  // Here the host says which parts take the mouse, so the page has nothing to add.
  channels.receive('desktop-zibbo:set-mouse-passthrough', fromMascot('Desktop Zibbo hit testing'), () => {});

  const dragging = fromMascot('Desktop Zibbo dragging');
  channels.receive('desktop-zibbo:drag-start', dragging, (pointer) => {
    const window = windows.get('desktop-zibbo');
    drag = undefined;
    if (!window || !isScreenPoint(pointer)) return;
    // Near the lower edge of the screen he stands higher than he was put, to have room for his bar.
    position = { x: window.bounds.x + layout.petOffsetX, y: window.bounds.y };
    drag = { pointerStart: pointer, logicalStart: position };
  });
  channels.receive('desktop-zibbo:drag-move', dragging, (pointer) => {
    if (!drag || !isScreenPoint(pointer)) return;
    position = {
      x: Math.round(drag.logicalStart.x + pointer.x - drag.pointerStart.x),
      y: Math.round(drag.logicalStart.y + pointer.y - drag.pointerStart.y),
    };
    relayoutDesktopZibboWindow(pointer);
  });
  channels.receive('desktop-zibbo:drag-end', dragging, () => {
    drag = undefined;
    savePosition();
  });

  // Sleep and screen lock

  function setAbsent(reason: 'asleep' | 'locked', isAbsent: boolean): void {
    const wasShown = isShown();
    if (isAbsent) absences.add(reason);
    else absences.delete(reason);
    if (wasShown === isShown()) return;
    if (wasShown) {
      setDesktopZibboQuickAskOpen(false);
      clearMascotActivity();
      windows.get('desktop-zibbo')?.hide();
    } else {
      windows.get('desktop-zibbo')?.showInactive();
      windows.send('main', 'desktop-zibbo:refresh-chat-activity');
    }
  }
  power.on('suspend', () => setAbsent('asleep', true));
  power.on('resume', () => setAbsent('asleep', false));
  power.on('lock', () => setAbsent('locked', true));
  power.on('unlock', () => setAbsent('locked', false));

  // What the chat does

  channels.answer('desktop-zibbo:update-activity', fromMain('Desktop Zibbo activity'), (told) => {
    if (!session.isSignedIn()) return { success: true, ignored: true };
    const update = parseDesktopZibboActivityUpdate(told);
    if (update?.presentation?.mode !== 'chat') throw new Error('Invalid Desktop Zibbo activity');
    if (update.turnId === null) throw new Error('Invalid Desktop Zibbo Chat turn');
    const isTaken = isShown() && activities.update(update.turnId, update);
    return isTaken ? { success: true } : { success: true, ignored: true };
  });

  channels.answer('desktop-zibbo:get-activity', fromMascot('Desktop Zibbo activity'), currentActivity);

  /** Whether the mascot still shows what the user has clicked. */
  function isCurrent(target: MascotActivityTarget): boolean {
    const { presentation, turnId } = currentActivity();
    return turnId === target.turnId && presentation?.conversationId === target.conversationId;
  }

  function bringUpMainWindow(): void {
    leaveQuickAsk();
    windows.show('main');
  }

  channels.answer('desktop-zibbo:open-activity', fromMascot('Desktop Zibbo activity reveal'), (wanted) => {
    const target = parseDesktopZibboActivityTarget(wanted);
    if (!target || !isCurrent(target)) return { success: false };
    pendingTarget = target;
    bringUpMainWindow();
    windows.send('main', 'desktop-zibbo:open-activity');
    return { success: true };
  });

  channels.answer('desktop-zibbo:consume-pending-activity', fromMain('Desktop Zibbo activity reveal'), () => {
    const target = pendingTarget;
    pendingTarget = null;
    return target;
  });

  channels.answer('desktop-zibbo:stop-activity', fromMascot('Desktop Zibbo activity stop'), (wanted) => {
    const target = parseDesktopZibboActivityTarget(wanted);
    if (!target) return { success: false, error: 'Invalid Pet activity target' };
    const { presentation } = currentActivity();
    if (!presentation || !isCurrent(target) || FINAL_INDICATORS.includes(presentation.indicator)) {
      return { success: false, error: 'No active Pet activity' };
    }
    if (!windows.get('main')) return { success: false, error: 'The Pet activity is no longer current' };
    windows.send('main', 'desktop-zibbo:stop-chat-activity', target);
    return { success: true };
  });

  // The bubble to ask in

  function setDesktopZibboQuickAskOpen(isOpen: boolean): boolean {
    const window = windows.get('desktop-zibbo');
    if (!window || !preferences.enabled) return false;
    if (isOpen === isBubbleOpen) return true;
    isBubbleOpen = isOpen;
    if (!isOpen) window.blur();
    relayoutDesktopZibboWindow();
    return true;
  }

  channels.answer(
    'desktop-zibbo:set-quick-ask-visible',
    fromMascot('Desktop Zibbo Quick Ask visibility'),
    (isVisible) => {
      if (typeof isVisible !== 'boolean') throw new Error('Invalid Desktop Zibbo Quick Ask visibility');
      return { success: setDesktopZibboQuickAskOpen(isVisible) };
    },
  );

  channels.answer('desktop-zibbo:focus-quick-ask', fromMascot('Desktop Zibbo Quick Ask focus'), () => {
    const window = windows.get('desktop-zibbo');
    if (!window || !isBubbleOpen || !isShown()) return { success: false };
    window.focus();
    return { success: true };
  });

  channels.answer('desktop-zibbo:send-quick-ask', fromMascot('Desktop Zibbo Quick Ask sending'), (asked) => {
    const question = parseDesktopZibboQuickAsk(asked);
    if (!isBubbleOpen || !question) return { success: false, error: 'invalid-request' };
    if (!session.isSignedIn()) return { success: false, error: 'authentication-required' };
    if (!windows.get('main')) return { success: false, error: 'main-window-unavailable' };
    windows.send('main', 'desktop-zibbo:receive-quick-ask', question);
    setDesktopZibboQuickAskOpen(false);
    return { success: true };
  });

  // The menu

  async function changePreferences(change: Partial<DesktopZibboPreferences>): Promise<void> {
    const next = { ...preferences, ...change };
    // Without the mascot there may be no window left, and the app ends.
    if (!windows.get('main')) keepChoice(choiceFile, next);
    await applyDesktopZibboPreferences(next);
    if (change.size) windows.send('main', 'desktop-zibbo:size-changed', change.size);
    if (change.enabled !== undefined) windows.send('main', 'desktop-zibbo:enabled-changed', change.enabled);
  }

  channels.answer('desktop-zibbo:show-context-menu', fromMascot('Desktop Zibbo menu'), async (menu) => {
    const labels = parseMenuLabels(fieldsOf(menu).labels);
    if (!labels) throw new Error('Invalid Desktop Zibbo menu labels');
    const sizeItem = (label: string, size: number): [MenuItem, () => unknown] => [
      { label, group: labels.size, isChecked: preferences.size === size },
      () => changePreferences({ size }),
    ];
    const items: [MenuItem, () => unknown][] = [
      sizeItem(labels.sizeSmall, MASCOT_SIZES.small),
      sizeItem(labels.sizeMedium, MASCOT_SIZES.medium),
      sizeItem(labels.sizeLarge, MASCOT_SIZES.large),
      [{ label: labels.resetPosition }, resetPosition],
      [{ label: labels.openSettings }, openSettings],
      [{ label: labels.close, isAfterLine: true }, () => changePreferences({ enabled: false })],
    ];
    const pointer = await screen.pointer();
    const chosen = await windows.get('desktop-zibbo')?.showMenu(
      items.map(([item]) => item),
      pointer,
    );
    await items[chosen ?? -1]?.[1]();
  });

  function openSettings(): void {
    bringUpMainWindow();
    windows.send('main', 'desktop-zibbo:open-settings');
  }

  return {
    show: () => changePreferences({ enabled: true }),
    getLocale: () => preferences.locale as LocaleInfo['code'],
    onLocaleChange(listener) {
      handleLocaleChange = listener;
    },
  };
}

function middleOf({ x, y }: ScreenPoint, size: number): ScreenPoint {
  return { x: Math.round(x + size / 2), y: Math.round(y + size / 2) };
}

function readPosition(file: string): ScreenPoint | null {
  try {
    const { x, y } = fieldsOf(JSON.parse(readFileSync(file, 'utf8')));
    const isPosition = Number.isFinite(x) && Number.isFinite(y);
    return isPosition ? { x: Math.round(x as number), y: Math.round(y as number) } : null;
  } catch {
    return null; // there is none yet, or nobody can read it
  }
}

type Choice = Pick<DesktopZibboPreferences, 'enabled' | 'size'>;

function keepChoice(file: string, { enabled, size }: Choice): void {
  try {
    writeFileSync(file, JSON.stringify({ enabled, size }));
  } catch {
    // The main window then goes by its settings.
  }
}

function takeChoice(file: string): Choice | null {
  try {
    const choice = JSON.parse(readFileSync(file, 'utf8'));
    rmSync(file);
    return choice;
  } catch {
    return null; // there is none
  }
}

function isScreenPoint(value: unknown): value is ScreenPoint {
  const { x, y } = fieldsOf(value);
  return [x, y].every((it) => Number.isFinite(it) && Math.abs(it as number) <= COORDINATE_MAX);
}

function parsePreferences(value: unknown): DesktopZibboPreferences | null {
  const { enabled, size, showActivity, locale } = fieldsOf(value);
  const isLocale = SUPPORTED_LOCALES.some(({ code }) => code === locale);
  if (typeof enabled !== 'boolean' || typeof showActivity !== 'boolean' || !isDesktopZibboSize(size) || !isLocale) {
    return null;
  }
  return { enabled, size, showActivity, locale: locale as string };
}

function parseMenuLabels(value: unknown): MascotMenuLabels | null {
  const fields = fieldsOf(value);
  const names = ['size', 'sizeSmall', 'sizeMedium', 'sizeLarge', 'resetPosition', 'openSettings', 'close'] as const;
  const labels = names.map((name) => [name, String(fields[name] ?? '').trim()] as const);
  return labels.every(([, label]) => MENU_LABEL.test(label)) ? (Object.fromEntries(labels) as never) : null;
}
