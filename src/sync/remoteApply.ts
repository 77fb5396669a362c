// A change that was pulled from the cloud is stored before it enters the chat store, and must not come back as a change
// of the user's. The store tells its listeners at once, so they are muted by raising a counter around the update.

function createApplyCounter() {
  let running = 0;
  return {
    begin(): void {
      running++;
    },
    end(): void {
      running = Math.max(0, running - 1);
    },
    isActive: () => running > 0,
  };
}

export const {
  begin: beginRemoteConversationApply,
  end: endRemoteConversationApply,
  isActive: isRemoteConversationApplyActive,
} = createApplyCounter();

export const {
  begin: beginRemoteProjectApply,
  end: endRemoteProjectApply,
  isActive: isRemoteProjectApplyActive,
} = createApplyCounter();
