import { callInPage } from '../callInPage';
import type { PageTarget } from '../pageTargets';
import type { AppWindow, MenuCommand, TitledMenu, WindowMenus } from '../platform';
import { type DrawnMenu, drawMenus } from './drawMenus';
import type { MenuRequest } from './followMenuGestures';

/** Shows the menu that the user has requested in a page, and runs the chosen command. */
export async function showWindowMenu(
  { window, target, isPopup }: { window: AppWindow; target: PageTarget; isPopup: boolean },
  { classes, getBar, getContextMenu }: WindowMenus,
  request: Exclude<MenuRequest, { type: 'soon' }>,
): Promise<void> {
  const { language } = request;
  if (request.type === 'bar') {
    if (isPopup) return;
    const menus = await getBar(language);
    // Alt may have been released after a shortcut that has opened another window. The menu bar would then stay open.
    if (!window.isFocused) return;
    const choice = await callInPage(target, drawMenus, menus.map(toDrawn), null, classes, request.letter);
    if (choice) run(menus[choice[0]]?.commands[choice[1]]);
    return;
  }

  const commands = await getContextMenu(request, language);
  if (commands.length === 0) return;
  const { x, y } = request;
  if (isPopup) {
    // The page of a popup has no space for a menu.
    const items = commands.flatMap((command, index) =>
      command === 'separator' ? [] : [{ ...command, isAfterLine: commands[index - 1] === 'separator' }],
    );
    const index = await window.showMenu(items, { x: window.bounds.x + x, y: window.bounds.y + y });
    if (index !== null) items[index]?.run();
  } else {
    const choice = await callInPage(target, drawMenus, [toDrawn({ title: '', commands })], { x, y }, classes);
    if (choice) run(commands[choice[1]]);
  }
}

function toDrawn({ title, commands }: TitledMenu): DrawnMenu {
  const rows = commands.map((command) =>
    command === 'separator' ? null : { label: command.label, shortcut: command.shortcut },
  );
  return { title, rows };
}

function run(command: MenuCommand | undefined): void {
  if (command && command !== 'separator') command.run();
}
