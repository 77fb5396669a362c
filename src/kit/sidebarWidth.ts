import { readDeviceStorage, writeDeviceStorage } from '../foundation/device/deviceStorage';

export const SIDEBAR_WIDTH_STORAGE_KEY = 'quorvanel_web_sidebar_width_v2';
const OLD_WIDTH_STORAGE_KEY = 'quorvanel_web_sidebar_width';
/** Its detail is the new width in px. The settings, whose navigation is as wide as the sidebar, send it as well. */
export const SIDEBAR_WIDTH_EVENT = 'qv:web-sidebar-width';

export const SIDEBAR_WIDTH_MIN = 220;
export const SIDEBAR_WIDTH_MAX = 460;
const SIDEBAR_WIDTH_DEFAULT = 270;

export function clampSidebarWidth(width: number): number {
  return Math.min(SIDEBAR_WIDTH_MAX, Math.max(SIDEBAR_WIDTH_MIN, width));
}

export function readSidebarWidth(): number {
  const stored = readDeviceStorage(SIDEBAR_WIDTH_STORAGE_KEY);
  return (stored === null ? adoptOldWidth() : widthFrom(stored)) ?? SIDEBAR_WIDTH_DEFAULT;
}

/** Stores the width for the next start, and notifies everything that is as wide as the sidebar. */
export function commitSidebarWidth(width: number): void {
  writeDeviceStorage(SIDEBAR_WIDTH_STORAGE_KEY, String(width));
  window.dispatchEvent(new CustomEvent(SIDEBAR_WIDTH_EVENT, { detail: width }));
}

function widthFrom(text: string): number | null {
  const width = text.trim() === '' ? Number.NaN : Number(text);
  return Number.isFinite(width) ? clampSidebarWidth(width) : null;
}

/** Migrates the width stored by an older release, whose numbers are a tenth too small. */
function adoptOldWidth(): number | null {
  const oldWidth = Number(readDeviceStorage(OLD_WIDTH_STORAGE_KEY));
  if (!(oldWidth > 0) || !Number.isFinite(oldWidth)) return null;
  const width = clampSidebarWidth(Math.round(oldWidth * 1.1));
  writeDeviceStorage(SIDEBAR_WIDTH_STORAGE_KEY, String(width));
  return width;
}
