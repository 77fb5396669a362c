/*
 * Runs the measurement in `bench/large.ts`, waiting until it has finished.
 */
import { runInNode } from './runInNode.mjs';

await runInNode('bench/large.ts');
