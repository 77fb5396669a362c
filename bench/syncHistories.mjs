// Plays random histories of several computers of one account, and prints those that end with a fault: `node
// bench/syncHistories.mjs FROM TO`. Each fault comes with its seed and its steps; the same seed plays them again. With
// a third number, the clocks of the computers are that many hours apart.
import { runInNode } from './runInNode.mjs';

await runInNode('bench/syncHistories.ts');
