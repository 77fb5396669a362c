// Echo suppression: a change that was pulled from the cloud is stored before it enters the chat store, and must not
// come back as a change of the user's. The store tells its listeners at once, so they are muted by raising a counter
// around the update.

function createApplyCounter() {
  let running = 0;
  return {
    run(apply: () => void): void {
      running++;
      try {
        apply();
      } finally {
        running--;
      }
    },
    isActive: () => running > 0,
  };
}

export const { run: withRemoteConversationApply, isActive: isRemoteConversationApplyActive } = createApplyCounter();
export const { run: withRemoteProjectApply, isActive: isRemoteProjectApplyActive } = createApplyCounter();
