/** Measures how long each step of a reply takes, by block id. */
export interface StepTimes {
  begin(blockId: string): void;
  /** Returns the duration that the model reported, else the time since the step began, or 0 for an unknown step. */
  end(blockId: string, reportedMs?: number): number;
}

export function createStepTimes(): StepTimes {
  const startedAt = new Map<string, number>();
  return {
    begin: (blockId) => void startedAt.set(blockId, performance.now()),
    end(blockId, reportedMs = 0) {
      const start = startedAt.get(blockId);
      startedAt.delete(blockId);
      if (reportedMs > 0) return reportedMs;
      return start === undefined ? 0 : Math.round(performance.now() - start);
    },
  };
}
