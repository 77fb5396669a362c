import { ErrorBoundary } from '../kit/ErrorBoundary';
import { AppRoot } from './AppRoot';
import { ScreenFailure } from './ScreenFailure';
import { DesktopUpdateDialog } from './update/DesktopUpdateDialog';

/** The root of the main window. Updates can be had whatever state the app is in. */
export function App() {
  return (
    <>
      {/* Without it, a single panel that can't be drawn would leave the whole window empty. */}
      <ErrorBoundary context="window" fallback={(_error, retry) => <ScreenFailure onRetry={retry} />}>
        <AppRoot />
      </ErrorBoundary>
      <DesktopUpdateDialog />
    </>
  );
}
