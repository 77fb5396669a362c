import type { MouseEvent, ReactNode, TouchEvent } from 'react';

export interface ReplySelectionMenuOptions {
  modelName: string;
  modelProvider: string;
  sourceMessageId?: string;
  sourceModelId?: string;
  /** Asked when the menu opens. */
  resolveQuestion(): string | null;
  isStreaming: boolean;
}

interface ReplySelectionMenu {
  onContextMenu(event: MouseEvent): void;
  onMouseDown(event: MouseEvent): void;
  onTouchStart(event: TouchEvent): void;
  menu: ReactNode;
}

/** What can be done with a selected passage of a reply. The handlers go on the element that holds the reply. */
export function useReplySelectionMenu(_options: ReplySelectionMenuOptions): ReplySelectionMenu {
  throw new Error('useReplySelectionMenu is not built yet');
}
