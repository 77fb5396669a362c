/*
 * Runs the bar of commands, the options of the active tool and the tooltip, and leaves the
 * commands themselves to the caller. Clicks on the bar go out through `on.action`; a chosen colour
 * or size is written into the caller's `style` object, and then `on.styleChange` is called. The
 * options are rebuilt from `style` after each change, so they hold no state of their own that
 * could differ. Positions are measured from the elements, which must therefore be visible before
 * they are placed.
 */
import { type AnnotationStyle, COLORS, colorLuminance, FONT_SIZES, THICKNESSES } from '../../../common/annotationStyle';
import type { ScreenshotLabels } from '../../../common/bridge/payloads';
import { CHECK, CHEVRON, find, keepInside, place } from './markup';

export type ToolbarAction = 'rect' | 'text' | 'undo' | 'redo' | 'download' | 'cancel' | 'confirm';

const TOOLTIP_DELAY = 200;
const GAP = 12;
/** The distance from the region to the top of a toolbar above it. */
const HEIGHT_ABOVE = 80;
/** The height of both bars, with the space between them. */
const HEIGHT_BELOW = 94;

const isMac = process.platform === 'darwin';
const SHORTCUTS: Partial<Record<ToolbarAction, string>> = {
  rect: 'R',
  text: 'T',
  undo: isMac ? '⌘Z' : 'Ctrl+Z',
  redo: isMac ? '⌘⇧Z' : 'Ctrl+Shift+Z',
  cancel: 'Esc',
  confirm: 'Enter',
};

/** Creates the toolbar below the selected region, and below it the options of the active tool. */
export function createToolbar(
  style: AnnotationStyle,
  on: { action(action: ToolbarAction): void; styleChange(): void },
) {
  const bar = find('.bar');
  const options = find('.options');
  const tooltip = find('.tooltip');
  const buttonOf = (action: ToolbarAction) => find<HTMLButtonElement>(`[data-action="${action}"]`);
  let tooltipTimer = 0;

  function hideTooltip(): void {
    // Also stops a tooltip that is still waiting for its delay, so it can't appear after the
    // pointer has left.
    clearTimeout(tooltipTimer);
    tooltip.hidden = true;
  }

  function showTooltip(button: HTMLElement, shortcut: string | undefined): void {
    // Replaces the whole content, including the shortcut of the previous button. The label is read
    // at this moment, so texts from `setLabels` are picked up.
    tooltip.textContent = button.getAttribute('aria-label');
    if (shortcut) tooltip.append(Object.assign(document.createElement('kbd'), { textContent: shortcut }));
    tooltip.hidden = false;
    const { left, width } = button.getBoundingClientRect();
    // Options that aren't displayed measure 0, which leaves the bottom of the bar as the lowest
    // edge.
    const lowest = Math.max(bar.getBoundingClientRect().bottom, options.getBoundingClientRect().bottom);
    // With the lowest edge at 700, a tooltip 24 high and a window of 720, the sum is 730, so the
    // tooltip goes above the bar.
    const isFitting = lowest + 6 + tooltip.offsetHeight <= innerHeight;
    place(tooltip, {
      x: keepInside(left + (width - tooltip.offsetWidth) / 2, tooltip.offsetWidth),
      y: isFitting ? lowest + 6 : bar.offsetTop - 6 - tooltip.offsetHeight,
    });
  }

  for (const action of ['rect', 'text', 'undo', 'redo', 'download', 'cancel', 'confirm'] as const) {
    const button = buttonOf(action);
    button.addEventListener('pointerenter', () => {
      hideTooltip();
      tooltipTimer = window.setTimeout(showTooltip, TOOLTIP_DELAY, button, SHORTCUTS[action]);
    });
    button.addEventListener('pointerleave', hideTooltip);
    button.addEventListener('pointerdown', hideTooltip);
    button.addEventListener('click', () => on.action(action));
  }
  for (const surface of [bar, options]) {
    surface.addEventListener('pointerdown', (event) => {
      // The body's `pointerdown` listener would otherwise take the press for one on the screenshot
      // and could discard the region.
      event.stopPropagation();
      // Keeps the focus in the text that is being written.
      event.preventDefault();
      // A press inside the chooser must leave the menu open until the click. Otherwise the item
      // would vanish before it is clicked, and the value button would reopen the menu instead of
      // closing it.
      if (!(event.target as Element).closest('.chooser')) closeMenu();
    });
  }

  function closeMenu(): void {
    const menu = options.querySelector<HTMLElement>('[role="menu"]');
    if (menu) menu.hidden = true;
  }

  function change(next: Partial<AnnotationStyle>): void {
    // Changes the shared object first, because `showOptions` and the caller read the new values
    // from it. The rebuilt options start with a closed menu, so choosing an item also closes it.
    Object.assign(style, next);
    showOptions();
    on.styleChange();
  }

  function createColor(color: string): HTMLElement {
    const button = createButton('', () => change({ color }));
    button.className = 'color';
    button.setAttribute('aria-label', color);
    button.setAttribute('aria-pressed', String(color === style.color));
    button.style.background = color;
    if (color === style.color) button.innerHTML = CHECK;
    // Keeps the foreground readable on the button's own colour: a luminance of 0.2 gives white,
    // 0.5 gives black.
    button.style.color = colorLuminance(color) < 0.5 ? 'white' : 'black';
    return button;
  }

  // Shows the value that `style` has at creation; a later change appears because the chooser is
  // built anew. `unit` is only part of the text, while `change` gets the bare number.
  function createChooser(key: 'thickness' | 'fontSize', values: number[], unit: string): HTMLElement {
    const chooser = document.createElement('div');
    chooser.className = 'chooser';
    const menu = document.createElement('div');
    menu.className = 'surface chooser-menu';
    menu.role = 'menu';
    menu.hidden = true;
    const current = createButton(`${style[key]}${unit}`, () => {
      menu.hidden = !menu.hidden;
    });
    current.className = 'chooser-value';
    current.insertAdjacentHTML('beforeend', CHEVRON);
    for (const value of values) {
      const item = createButton(`${value}${unit}`, () => change({ [key]: value }));
      item.className = 'chooser-item';
      item.role = 'menuitemradio';
      item.ariaChecked = String(value === style[key]);
      menu.append(item);
    }
    chooser.append(current, menu);
    return chooser;
  }

  function showOptions(): void {
    // Tied to the bar, so a change of tool can't show options while the bar is closed.
    options.hidden = bar.hidden || !style.activeTool;
    if (!style.activeTool) return;
    const chooser =
      style.activeTool === 'rect'
        ? createChooser('thickness', THICKNESSES, 'px')
        : createChooser('fontSize', FONT_SIZES, '');
    options.replaceChildren(...COLORS.map(createColor), document.createElement('hr'), chooser);
    const { left, width } = buttonOf(style.activeTool).getBoundingClientRect();
    const middle = left + width / 2;
    // The panel is centred below its button, and `--tip` is the button's centre measured from the
    // panel's left edge. A centre of 500 and a width of 200 give x = 400 and a tip at 100. A
    // centre of 60 is pushed to x = 4, and the tip moves to 56 to stay below the button.
    const x = keepInside(middle - options.offsetWidth / 2, options.offsetWidth);
    place(options, { x, y: bar.offsetTop + bar.offsetHeight + 8 });
    options.style.setProperty('--tip', `${middle - x}px`);
  }

  return {
    open(region: { x: number; y: number; w: number; h: number }): void {
      // Shown first, because a bar that isn't displayed has a width of 0 and couldn't be centred.
      bar.hidden = false;
      // If the region ends at 900 in a window of 1000, this is 912. Both bars would reach 1006, so
      // the toolbar goes above the region, but no higher than 8.
      const below = region.y + region.h + GAP;
      place(bar, {
        // Stays inside the window even if the region is at the edge of the screen.
        x: keepInside(region.x + region.w / 2 - bar.offsetWidth / 2, bar.offsetWidth),
        y: below + HEIGHT_BELOW > innerHeight ? Math.max(8, region.y - HEIGHT_ABOVE) : below,
      });
      // Comes after the bar is placed, because the options take their position from it.
      showOptions();
    },

    close(): void {
      hideTooltip();
      bar.hidden = true;
      options.hidden = true;
    },

    closeMenu,

    showTool(): void {
      for (const tool of ['rect', 'text'] as const) buttonOf(tool).ariaPressed = String(tool === style.activeTool);
      showOptions();
    },

    enable(canUndo: boolean, canRedo: boolean): void {
      buttonOf('undo').disabled = !canUndo;
      buttonOf('redo').disabled = !canRedo;
    },

    // The host calls the first tool `rectangle`, the button `rect`. The two texts of the loupe are
    // dropped because they have no button. Each remaining name with a text must match a
    // `data-action`, or `find` throws.
    setLabels({ rectangle, copyColorHint: _hint, copied: _copied, ...others }: Partial<ScreenshotLabels>): void {
      const labels: [string, string | undefined][] = Object.entries({ rect: rectangle, ...others });
      for (const [action, label] of labels) if (label) buttonOf(action as ToolbarAction).ariaLabel = label;
    },
  };
}

function createButton(text: string, onClick: () => void): HTMLButtonElement {
  const button = document.createElement('button');
  button.type = 'button';
  button.textContent = text;
  button.addEventListener('click', onClick);
  return button;
}
