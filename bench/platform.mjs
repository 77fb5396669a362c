// Measures calls from a page to the host and back. Run it with `node bench/platform.mjs`; it needs no display.
import { runInNode } from './runInNode.mjs';

await runInNode('bench/platform.ts');
