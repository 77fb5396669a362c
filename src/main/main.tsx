import { createRoot } from 'react-dom/client';
import '../theme/global.css';

const container = document.getElementById('root');
if (!container) throw new Error('The entry document has no #root element');
createRoot(container).render(<p>Loading…</p>);
