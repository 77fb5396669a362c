import type { AgentRunState, ImGroupPinWindow, ImGroupTimelineWindow, ImMessageWindow, ImState } from './imState';

export const NO_AGENT_RUNS: AgentRunState = {
  agentRunsByTriggerMessage: {},
  pendingAgentRunWakesByRunId: {},
  agentRunDiscoveryWindows: {},
};

export const INITIAL_IM_STATE: ImState = {
  ownerId: null,
  session: null,
  viewer: null,
  handle: null,
  status: 'idle',
  failure: null,
  syncStatus: 'idle',
  syncFailure: null,
  handleStatus: 'idle',
  handleFailure: null,
  accountCursor: null,
  conversations: {},
  conversationOrder: [],
  nextConversationCursor: null,
  hasMoreConversations: false,
  messageWindows: {},
  groupMemberWindows: {},
  groupMessagePinWindows: {},
  groupTimelineWindows: {},
  ...NO_AGENT_RUNS,
};

const EMPTY_PAGES = { nextCursor: null, hasMore: false, status: 'idle', failure: null } as const;

export const EMPTY_MESSAGE_WINDOW: ImMessageWindow = { items: [], ...EMPTY_PAGES, completeThrough: null };
export const EMPTY_MEMBER_WINDOW = { items: [], ...EMPTY_PAGES };
export const EMPTY_PIN_WINDOW: ImGroupPinWindow = { items: [], status: 'idle', failure: null };
export const EMPTY_TIMELINE_WINDOW: ImGroupTimelineWindow = {
  items: [],
  forwardCursor: '0',
  nextBeforeCursor: null,
  headCursor: '0',
  hasMore: false,
  historyLoaded: false,
  status: 'idle',
  failure: null,
};
