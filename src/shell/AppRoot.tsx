/*
 * Picks the screen that fills the window from two inputs: the boot state and whether the user is
 * signed in. When the start is ready and the user is signed in, the shell opens, and the same flag
 * drives the bridges, the shortcut offer and the report of a stable start. The hooks come before
 * the first return, so they keep running through every change of screen.
 */
import { useEffect } from 'react';
import { useUserStore } from '../foundation/account/userStore';
import { useLocale } from '../i18n/localeStore';
import { dbService } from '../persistence/dbService';
import { BootSpinner } from './boot/BootSpinner';
import { LegacyClaimScreen } from './boot/LegacyClaimScreen';
import { isRecoveryState, RecoveryScreen } from './boot/RecoveryScreen';
import { useBootState } from './boot/useBootState';
import { useAccountTransitionWatcher } from './desktopLink/useAccountTransitionWatcher';
import { useMascotBridge } from './desktopLink/useMascotBridge';
import { useQuickAskBridge } from './desktopLink/useQuickAskBridge';
import { useShortcutOffer } from './desktopLink/useShortcutOffer';
import { AppShell } from './layout/AppShell';
import { LoginScreen } from './signIn/LoginScreen';

/**
 * Shows the app once the user's local profile is open. Until then, shows the progress, the sign-in screen or a way to
 * recover.
 */
export function AppRoot() {
  const { t } = useLocale();
  const isSignedIn = useUserStore((state) => state.isAuthenticated);
  const { bootState, restart } = useBootState();
  const isShellOpen = bootState === 'ready' && isSignedIn;
  useAccountTransitionWatcher();
  useQuickAskBridge(isShellOpen);
  useMascotBridge({ isStarting: bootState === 'loading', isChatOpen: isShellOpen });
  useShortcutOffer(isShellOpen);
  useStableMountReport(isShellOpen);

  // Has to come before the switch: it also removes the recovery states from the type of
  // `bootState`, which the default branch relies on.
  if (isRecoveryState(bootState)) return <RecoveryScreen state={bootState} onRestart={restart} />;
  switch (bootState) {
    case 'loading':
      return <BootSpinner label={t('desktop.boot.loading')} />;
    case 'restarting':
      return <BootSpinner label={t('desktop.recovery.restarting')} isLong />;
    case 'legacy-profile-recovery':
    case 'legacy-profile-unreadable':
      return <LegacyClaimScreen isUnreadable={bootState === 'legacy-profile-unreadable'} onRestart={restart} />;
    case 'ready':
      return isSignedIn ? <AppShell /> : <LoginScreen />;
    default:
      // Compiles only while each remaining state has a case above, so a new boot state without a
      // screen becomes a type error.
      return bootState satisfies never;
  }
}

/** Reports a successful start to the host, so that it stops counting restarts. */
function useStableMountReport(isShellOpen: boolean) {
  useEffect(() => {
    if (!isShellOpen) return;
    let isMounted = true;
    // Waiting for a frame lets the cleanup cancel the report if the shell closes again before
    // then.
    const frame = requestAnimationFrame(() => {
      dbService.localProfile.acknowledgeReady().catch((error: unknown) => {
        if (isMounted) console.warn('[desktop] Could not acknowledge stable shell mount:', error);
      });
    });
    return () => {
      // A report already sent can't be taken back, so this only suppresses its warning.
      isMounted = false;
      cancelAnimationFrame(frame);
    };
  }, [isShellOpen]);
}
