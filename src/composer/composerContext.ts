import { createContext, type ReactNode, type RefObject, use } from 'react';
import type { ConnectorConnection } from '../foundation/api/connectorsApi';
import type { ComposerEditorHandle } from './editor/composerEditor';
import type { ComposerBanner } from './notices/ComposerNoticeBanner';
import type { ComposerSurface } from './useComposerSurface';

/** What a composer offers to its tools, menus, lists and commands. */
export interface Composer {
  surface: ComposerSurface;
  /** The place of the draft, see `composerDrafts.ts`. */
  place: string;
  /** Lists for what is being typed hang from the card. */
  card: RefObject<HTMLElement | null>;
  /** A menu that inserts something calls its `captureSelection` first, because it takes the focus. */
  editor: RefObject<ComposerEditorHandle | null>;
  /** The user goes on writing. */
  focusText(): void;
  appendText(text: string): void;
  openFilePicker(): void;
  /** The connected apps that a message written here could mention, or null where it can mention none. */
  apps: readonly ConnectorConnection[] | null;
  openConnectorPicker(): void;
  showBanner(banner: ComposerBanner): void;
}

/** A list that opens for what is being typed, such as that of the commands. The text keeps the focus. */
export interface TypingList {
  /** With a `key`, as one of several. */
  element: ReactNode;
  /** Answers whether the list used the key. */
  handleKey(event: KeyboardEvent): boolean;
  /** The ids of the list and of its highlighted row: readers hear that row while the text has the focus. */
  listed?: { listId: string; rowId: string };
}

export const ComposerContext = createContext<Composer | null>(null);

/** For everything that stands inside a `ChatComposer`. */
export function useComposer(): Composer {
  const composer = use(ComposerContext);
  if (!composer) throw new Error('useComposer was called outside of a ChatComposer');
  return composer;
}
