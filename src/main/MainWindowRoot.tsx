// Stylesheets and stores read these from the first render on.
const { dataset } = document.documentElement;
dataset.appShell = 'chat';
if (window.desktopBridge) {
  dataset.runtime = 'desktop';
  dataset.platform = window.desktopBridge.getPlatform();
}

export function MainWindowRoot() {
  return <p>Loading…</p>;
}
