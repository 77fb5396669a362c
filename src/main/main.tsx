import { createRoot } from 'react-dom/client';

const container = document.getElementById('root');
if (!container) throw new Error('The entry document has no #root element');
createRoot(container).render(<p>Loading…</p>);
