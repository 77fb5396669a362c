import { createContext } from 'react';
import type { CodeBlockMemory } from './codeBlockMemory';

/** What a reply can do with its code, beyond the code block itself. */
export interface CodeActions {
  openCode(code: string, language: string, fenceIndex: number | undefined): void;
  openArtifact(fenceIndex: number): void;
  downloadCode(code: string, language: string): void;
  /** Shared by all texts of the reply, because it may be divided into other texts when it is finished. */
  readonly blocks: CodeBlockMemory;
}

export const CodeActionsContext = createContext<CodeActions | null>(null);
