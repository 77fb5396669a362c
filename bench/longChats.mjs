/*
 * Runs the measurement in `bench/longChats.ts`, waiting until it has finished.
 */
import { runInNode } from './runInNode.mjs';

await runInNode('bench/longChats.ts');
