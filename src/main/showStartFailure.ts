/** Always in English, because the translations may be what failed to load. */
export function showStartFailure(error: unknown): void {
  console.error('[main] Renderer bootstrap failed:', error);
  const root = document.getElementById('root') ?? document.body;
  root.textContent = 'Quorvanel couldn’t start. Please close and reopen the app.';
}
