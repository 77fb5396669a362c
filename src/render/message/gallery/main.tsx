/*
 * Starts the gallery as a page of its own, without the rest of the app.
 */
import { createRoot } from 'react-dom/client';
import '../../../theme/global.css';
import { useAppSettingsStore } from '../../../foundation/appSettings/appSettingsStore';
import { MessageGallery } from './MessageGallery';

// "?theme=dark" in the address selects the dark theme.
document.documentElement.dataset.theme = new URLSearchParams(location.search).get('theme') ?? 'light';
document.body.style.overflow = 'auto';
// Set before the first render, so that times and statistics show at once.
useAppSettingsStore.setState({ showTimestamps: true, showGenerationStats: true });

const container = document.getElementById('root');
if (!container) throw new Error('The gallery has no #root element');
createRoot(container).render(<MessageGallery />);
