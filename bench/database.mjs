/*
 * Runs the TypeScript benchmark through `runInNode` and waits for its end.
 */
import { runInNode } from './runInNode.mjs';

await runInNode('bench/database.ts');
