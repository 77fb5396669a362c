/*
 * Checks the fixed answers of the Work modules: the scope of a draft, the refusal of requests, and
 * the descriptions of runs and context text.
 */
import { expect, test } from 'vitest';
import { translateWork } from './translateWork';
import { beginWorkSubmission, countWorkContextLines, workHost } from './workHost';
import { isWorkRunTerminal, workComposerScope } from './workStore';

test('a draft belongs to the conversation, or else to the project, or else to the new chat', () => {
  expect(workComposerScope('c1', 'p1')).toBe('conversation:c1');
  expect(workComposerScope(null, 'p1')).toBe('project:p1');
  expect(workComposerScope(null, null)).toBe('root:new');
});

test('requests are refused with a message', async () => {
  const refusal = 'Work is not included in this Quorvanel Desktop build.';
  // startRun resolves with a failure, while beginWorkSubmission rejects, so callers have to handle
  // both forms.
  expect(await workHost.startRun()).toEqual({ success: false, error: refusal });
  await expect(beginWorkSubmission()).rejects.toThrow(refusal);
});

test('runs from other devices can still be described', () => {
  // Null means no run and counts as finished. 'paused' doesn't, because it isn't among the
  // terminal statuses.
  expect([null, { status: 'paused' }, { status: 'stopped' }].map(isWorkRunTerminal)).toEqual([true, false, true]);
  expect(translateWork('de', 'run.status.paused')).toBe('Paused');
  expect(translateWork('de', 'unknown')).toBe('unknown');
  // A final line break starts another, empty line: 'a', 'b' and '' make 3.
  expect(['', 'a\r\nb\n'].map(countWorkContextLines)).toEqual([0, 3]);
});
