import { AppRoot } from './AppRoot';
import { DesktopUpdateDialog } from './update/DesktopUpdateDialog';

/** The root of the main window. Updates can be had whatever state the app is in. */
export function App() {
  return (
    <>
      <AppRoot />
      <DesktopUpdateDialog />
    </>
  );
}
