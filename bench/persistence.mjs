// Measures the start with many conversations, and what a burst of changes writes. Run it with `node
// bench/persistence.mjs`.
import { runInNode } from './runInNode.mjs';

await runInNode('bench/persistence.ts');
