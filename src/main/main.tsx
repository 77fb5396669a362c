import '../theme/global.css';
import { showLastTheme } from '../foundation/appSettings/theme';
import { showStartFailure } from './showStartFailure';

showLastTheme();
// The window appears with its first frame, so the app's code runs only after that. The browser loads it in the
// meantime.
requestAnimationFrame(() => setTimeout(() => openWindow().catch(showStartFailure)));

async function openWindow(): Promise<void> {
  const { bootstrapRenderer } = await import('./bootstrapRenderer');
  await bootstrapRenderer();
}
