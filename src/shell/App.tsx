/** The root of the main window. */
export function App() {
  return null;
}
