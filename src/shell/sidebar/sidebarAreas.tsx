import type { ReactNode } from 'react';
import { useChatStore } from '../../chat/chatStore';
import type { LabelKey } from '../../i18n/translate';
import { exitToHome } from '../../workspace/newChatActions';
import { useAppAreaStore } from '../appAreaStore';

/** A part of the product with a sidebar of its own. */
export interface SidebarArea {
  id: string;
  labelKey: LabelKey;
  icon: ReactNode;
  open(): void;
}

/** From left to right. */
export const SIDEBAR_AREAS: readonly SidebarArea[] = [
  {
    id: 'home',
    labelKey: 'shell.area.home',
    icon: (
      <>
        <path d="M9 18v24h30V18L24 6 9 18Z" fill="#f5a623" />
        <path d="M19 29v13h10V29H19Z" fill="#fff" />
        <path d="M9 42h30" />
      </>
    ),
    open() {
      const isShown = useAppAreaStore.getState().area === 'workspace';
      useAppAreaStore.getState().openWorkspace();
      const { chatView, setChatView } = useChatStore.getState();
      // From elsewhere back to the open conversation; from there to the start page.
      if (isShown && chatView === 'conversation') exitToHome();
      else setChatView('conversation');
    },
  },
];

export type AreaDirection = 'next' | 'previous';

/** Null at either end: the row does not wrap around. */
export function neighbourArea(
  areas: readonly SidebarArea[],
  current: SidebarArea,
  direction: AreaDirection,
): SidebarArea | null {
  const index = areas.indexOf(current);
  return (index !== -1 && areas[index + (direction === 'next' ? 1 : -1)]) || null;
}
