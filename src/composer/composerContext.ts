import { createContext, type ReactNode, type RefObject, use } from 'react';
import type { ConnectorConnection } from '../foundation/api/connectorsApi';
import type { ModelDescriptor } from '../foundation/records/model';
import type { ComposerEditorHandle, EditorMemory } from './editor/composerEditor';
import type { ComposerBanner } from './notices/ComposerNoticeBanner';
import type { ComposerSurface } from './useComposerSurface';

/** What a composer offers to its tools, menus, lists and commands. */
export interface Composer {
  surface: ComposerSurface;
  /** The place of the draft, see `draftPlaces.ts`. */
  place: string;
  /** Identifies the draft, even if it moves. */
  editorMemory: EditorMemory;
  /** The anchor for lists that open while the user types. */
  card: RefObject<HTMLElement | null>;
  /** A menu that inserts something has to call `captureSelection` before it takes the focus. */
  editor: RefObject<ComposerEditorHandle | null>;
  /** Puts the focus back into the text. */
  focusText(): void;
  appendText(text: string): void;
  openFilePicker(): void;
  /** The connected apps that a message written here can mention, or null if it can't mention any. */
  apps: readonly ConnectorConnection[] | null;
  openConnectorPicker(): void;
  showBanner(banner: ComposerBanner): void;
  /** Call this when the user chooses a model for the message. */
  chooseModel(model: ModelDescriptor): void;
}

/** A list that opens while the user types, such as the slash commands. The text keeps the focus. */
export interface TypingList {
  /** Needs a `key`, because it is rendered in an array. */
  element: ReactNode;
  /** Returns whether the list used the key. */
  handleKey(event: KeyboardEvent): boolean;
  /** The ids of the list and of its highlighted row, which screen readers announce while the text has the focus. */
  listed?: { listId: string; rowId: string };
}

export const ComposerContext = createContext<Composer | null>(null);

/** Returns the composer around a component. Throws outside of a `ChatComposer`. */
export function useComposer(): Composer {
  const composer = use(ComposerContext);
  if (!composer) throw new Error('useComposer was called outside of a ChatComposer');
  return composer;
}
