import { useEffect, useState } from 'react';
import { dbService } from '../../persistence/dbService';
import type { LegacyInspection } from './describeLegacyClaim';

/** Asks the host which account the old profile belongs to, once and again at every `inspectAgain`. */
export function useLegacyInspection(isWanted: boolean): { inspection: LegacyInspection; inspectAgain(): void } {
  const [inspection, setInspection] = useState<LegacyInspection>({ status: 'loading' });
  const [attempt, setAttempt] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt asks again
  useEffect(() => {
    if (!isWanted) return;
    let isCurrent = true;
    const finish = (result: LegacyInspection) => {
      if (isCurrent) setInspection(result);
    };
    setInspection({ status: 'loading' });
    dbService.localProfile.inspectLegacyClaim().then(
      (assessment) => finish({ status: 'ready', assessment }),
      (error: unknown) => {
        console.error('[desktop] Legacy profile inspection failed:', error);
        finish({ status: 'failed' });
      },
    );
    return () => {
      isCurrent = false;
    };
  }, [isWanted, attempt]);

  return { inspection, inspectAgain: () => setAttempt((current) => current + 1) };
}
