import { createContext } from 'react';
import type { CodeBlockMemory } from './codeBlockMemory';

/** What a reply does with its code beyond the block itself. */
export interface CodeActions {
  openCode(code: string, language: string, fenceIndex: number | undefined): void;
  openArtifact(fenceIndex: number): void;
  downloadCode(code: string, language: string): void;
  /** One for all texts of the reply, which may be divided anew when it is finished. */
  readonly blocks: CodeBlockMemory;
}

export const CodeActionsContext = createContext<CodeActions | null>(null);
