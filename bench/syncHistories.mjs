// Plays random histories of several computers of one account, and tells which end with a fault: `node
// bench/syncHistories.mjs FROM TO`. The story of each fault names its steps; the same seed plays them again. With a third
// number, the clocks of the computers are that many hours apart.
import { runInNode } from './runInNode.mjs';

await runInNode('bench/syncHistories.ts');
