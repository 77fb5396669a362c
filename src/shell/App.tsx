import { AppRoot } from './AppRoot';

/** The root of the main window. */
export function App() {
  return <AppRoot />;
}
