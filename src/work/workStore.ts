/*
 * Provides the state of Work as one frozen constant behind the interface of a store. Selectors
 * read from STATE, while its actions and setState do nothing, so calling them changes nothing. The
 * draft and run selectors return constants too. The scope and status helpers contain real logic,
 * and depend on their arguments and a fixed list of statuses.
 */
import type { ComposerBlock } from '../foundation/records/pastedBlock';

interface WorkDraft {
  mode: 'chat' | 'work';
  browserEnabled: boolean;
  computerArmed: boolean;
  approvalMode: string;
  text: string;
  contextBlocks: readonly ComposerBlock[];
  folderGrants: readonly string[];
}

interface WorkRun {
  status: string;
}

const TERMINAL_STATUSES = ['completed', 'failed', 'stopped', 'interrupted'];
/**
 * One shared array, so that selectWorkRunIds returns the same reference on repeated calls. A new
 * [] per call would look like a change to code that compares by identity.
 */
const NO_RUN_IDS: readonly string[] = Object.freeze([]);
const doNothing = () => {};

const DEFAULT_DRAFT: WorkDraft = Object.freeze({
  mode: 'chat',
  browserEnabled: false,
  computerArmed: false,
  approvalMode: 'ask',
  text: '',
  contextBlocks: Object.freeze([]),
  folderGrants: Object.freeze([]),
});

/**
 * The freeze is shallow: the fields can't be replaced, but runsById and the other records are
 * read-only by type alone.
 */
const STATE = Object.freeze({
  draftByScope: {} as Readonly<Record<string, WorkDraft>>,
  computerCapability: {
    available: false,
    platform: 'unknown',
    implementation: 'unavailable',
    reason: 'not_in_build',
    permissions: [] as readonly string[],
  },
  runsById: {} as Readonly<Record<string, WorkRun>>,
  runIdsByConversation: {} as Readonly<Record<string, readonly string[]>>,
  activeRunIdByConversation: {} as Readonly<Record<string, string>>,
  liveTextByRun: {} as Readonly<Record<string, string>>,
  flowByRun: {} as Readonly<Record<string, unknown>>,
  setComposerMode: doNothing,
  setBrowserEnabled: doNothing,
  setComputerArmed: doNothing,
  setApprovalMode: doNothing,
  setDraftText: doNothing,
  setContextBlocks: doNothing,
  setFolderGrants: doNothing,
  moveDraft: doNothing,
  resetDraft: doNothing,
  beginPendingRun: doNothing,
  discardPendingRun: doNothing,
  applyHostEvent: doNothing,
  attachResultMessage: doNothing,
  reset: doNothing,
});

type WorkState = typeof STATE;

/** A store that never changes. */
export const useWorkStore = Object.assign(<Selected>(select: (state: WorkState) => Selected) => select(STATE), {
  getState: () => STATE,
  setState: doNothing,
  // Returns a function, because subscribers expect one to unsubscribe with. The listener is never
  // called.
  subscribe: () => doNothing,
});

export const selectWorkDraft = (): WorkDraft => DEFAULT_DRAFT;
export const selectActiveWorkRun = (): WorkRun | null => null;
export const selectWorkRunIds = () => NO_RUN_IDS;

/** Returns what a draft belongs to: the open conversation, or else the open project, or else the new chat. */
export function workComposerScope(conversationId?: string | null, projectId?: string | null): string {
  // The conversation wins if both IDs are given: 'c1' and 'p1' give 'conversation:c1'. An empty ID
  // counts as none.
  if (conversationId) return `conversation:${conversationId}`;
  return projectId ? `project:${projectId}` : 'root:new';
}

/**
 * No run counts as finished, so callers needn't check for null first.
 */
export function isWorkRunTerminal(run: WorkRun | null | undefined): boolean {
  return !run || isWorkRunStatusTerminal(run.status);
}

export function isWorkRunStatusTerminal(status: string): boolean {
  // A status that isn't listed, even an unknown one, counts as not finished.
  return TERMINAL_STATUSES.includes(status);
}
