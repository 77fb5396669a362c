import { useEffect, useState } from 'react';
import { DESKTOP_RELAUNCH_BLOCKED_EVENT, DESKTOP_RELAUNCH_EVENT } from '../../foundation/account/userStore';
import { initDatabaseSync, type StartupStatus } from '../../mirror/initDatabaseSync';
import { DatabaseError, PROFILE_DAMAGED_EVENT } from '../../persistence/dbChannel';
import { dbService } from '../../persistence/dbService';

export type BootState = 'loading' | 'failed' | StartupStatus;

/** Returns the progress of the main window's start, and a function that restarts the whole app. */
export function useBootState() {
  const [bootState, setBootState] = useState<BootState>('loading');

  useEffect(() => {
    const onRelaunch = () => setBootState('restarting');
    const onRelaunchBlocked = () => setBootState('relaunch-blocked');
    window.addEventListener(DESKTOP_RELAUNCH_EVENT, onRelaunch);
    // Replaces any state except a restart: without the database, every chat would seem to be lost.
    const onDamage = ({ detail }: WindowEventMap[typeof PROFILE_DAMAGED_EVENT]) =>
      setBootState((current) => (current === 'restarting' ? current : detail));
    window.addEventListener(DESKTOP_RELAUNCH_BLOCKED_EVENT, onRelaunchBlocked);
    window.addEventListener(PROFILE_DAMAGED_EVENT, onDamage);
    return () => {
      window.removeEventListener(DESKTOP_RELAUNCH_EVENT, onRelaunch);
      window.removeEventListener(DESKTOP_RELAUNCH_BLOCKED_EVENT, onRelaunchBlocked);
      window.removeEventListener(PROFILE_DAMAGED_EVENT, onDamage);
    };
  }, []);

  useEffect(() => {
    let isMounted = true;
    const finish = (result: BootState) => {
      // Keeps a restart on screen, or a refused one, even if the start finishes after it.
      if (isMounted) setBootState((current) => (current === 'loading' ? result : current));
    };
    initDatabaseSync().then(finish, (error: unknown) => {
      console.error('[desktop] Runtime initialization failed:', error);
      finish('failed');
    });
    return () => {
      isMounted = false;
    };
  }, []);

  /** @param prepare Runs before the restart. If it rejects, the app doesn't restart. */
  async function restart(failureLog = '[desktop] Application relaunch failed:', prepare?: () => Promise<unknown>) {
    setBootState('restarting');
    try {
      await prepare?.();
      await dbService.localProfile.relaunchApplication();
    } catch (error) {
      console.error(failureLog, error);
      const isFull = error instanceof DatabaseError && error.code === 'profile-disk-full';
      setBootState(isFull ? 'profile-disk-full' : 'failed');
    }
  }

  return { bootState, restart };
}
