/*
 * Runs the measurement in `bench/localCloud.ts`, waiting until it has finished.
 */
import { runInNode } from './runInNode.mjs';

await runInNode('bench/localCloud.ts');
