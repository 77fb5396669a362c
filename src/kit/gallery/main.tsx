import { createRoot } from 'react-dom/client';
import '../../theme/global.css';
import { ToastHost } from '../../shell/ToastHost';
import { Gallery } from './Gallery';

const theme = new URLSearchParams(location.search).get('theme') ?? 'light';
document.documentElement.dataset.theme = theme;

const container = document.getElementById('root');
if (!container) throw new Error('The gallery has no #root element');
createRoot(container).render(
  <>
    <Gallery />
    <ToastHost />
  </>,
);
