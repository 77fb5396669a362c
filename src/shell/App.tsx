import { ErrorBoundary } from '../kit/ErrorBoundary';
import { AppRoot } from './AppRoot';
import { KeyringNotice } from './boot/KeyringNotice';
import { ScreenFailure } from './ScreenFailure';
import { DesktopUpdateDialog } from './update/DesktopUpdateDialog';

/**
 * The root of the main window. The dialog for updates is outside the rest, so that it works in every state of the app.
 */
export function App() {
  return (
    <>
      {/* Otherwise a single panel that can't be rendered would leave the whole window empty. */}
      <ErrorBoundary context="window" fallback={(_error, retry) => <ScreenFailure onRetry={retry} />}>
        <KeyringNotice />
        <AppRoot />
      </ErrorBoundary>
      <DesktopUpdateDialog />
    </>
  );
}
