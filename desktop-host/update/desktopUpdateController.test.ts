import { beforeEach, expect, test, vi } from 'vitest';
import { createTestChannels } from '../createTestChannels.testing';
import { Emitter } from '../platform/emitter';
import type { AppEvents, AppUpdater, Release } from '../platform/platform';
import { classifyUpdateError } from './classifyUpdateError';
import { DesktopUpdateController } from './desktopUpdateController';
import { readRelease } from './readRelease';
import { registerUpdateIpc } from './updateIpc';

const SUCCESS = { success: true };
const UNKNOWN = { success: false, errorCode: 'unknown' };

const updater = {
  check: vi.fn<AppUpdater['check']>(),
  download: vi.fn<AppUpdater['download']>(),
  install: vi.fn(),
};

beforeEach(() => {
  vi.useFakeTimers();
  for (const mock of Object.values(updater)) mock.mockReset();
  updater.check.mockResolvedValue({ version: '2.0.0' });
  return () => void vi.useRealTimers();
});

function start(available: AppUpdater | null = updater) {
  const channels = createTestChannels();
  const app = Object.assign(new Emitter<AppEvents>(), { quit: vi.fn(), relaunchOnExit: vi.fn() });
  const controller = new DesktopUpdateController({ updater: available, app, windows: channels.windows });
  registerUpdateIpc(channels, controller);
  controller.initialize();
  const ask = (command: 'get-state' | 'check' | 'download' | 'restart') => channels.call(`desktop-update:${command}`);
  return { ...channels, app, controller, ask };
}

test('a build without an updater reports that updates are unsupported', async () => {
  const { ask } = start(null);
  expect(await ask('get-state')).toMatchObject({ supported: false, phase: 'unsupported' });
  for (const command of ['check', 'download', 'restart'] as const) expect(await ask(command)).toEqual(UNKNOWN);
});

test('a release is found automatically, downloaded once, and installed when the app quits', async () => {
  updater.download.mockImplementation(async (onProgress) => {
    onProgress(30, 0);
    onProgress(130, 100);
  });
  const { ask, app, sentEvents } = start();
  await vi.advanceTimersByTimeAsync(12_000);
  expect(await ask('get-state')).toMatchObject({ phase: 'available', availableVersion: '2.0.0' });
  await vi.advanceTimersByTimeAsync(24 * 3_600_000);
  expect(await ask('check')).toEqual(SUCCESS);
  expect(updater.check).toHaveBeenCalledOnce();
  expect(await ask('restart')).toEqual(UNKNOWN);

  expect(await Promise.all([ask('download'), ask('download')])).toEqual([SUCCESS, SUCCESS]);
  expect(updater.download).toHaveBeenCalledOnce();
  expect(sentEvents.map(([, , state]) => state)).toMatchObject([
    { phase: 'idle' },
    { phase: 'checking' },
    { phase: 'available' },
    { phase: 'downloading', percent: 0 },
    { percent: 0, transferredBytes: 30 },
    { percent: 100, transferredBytes: 130 },
    { phase: 'downloaded', percent: 100, availableVersion: '2.0.0' },
  ]);

  expect(await ask('restart')).toEqual(SUCCESS);
  expect([app.relaunchOnExit, app.quit].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
  app.emit('will-quit', { cancel() {} });
  expect(updater.install).toHaveBeenCalledOnce();
});

test('a failed download can be tried again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { ask } = start();
  await ask('check');
  updater.download.mockRejectedValueOnce(new Error('disk full'));
  expect(await ask('download')).toEqual({ success: false, errorCode: 'download' });
  expect(await ask('get-state')).toMatchObject({ phase: 'error', errorCode: 'download', availableVersion: '2.0.0' });
  expect(await ask('download')).toEqual(SUCCESS);
});

test('a check that the user starts outside the main window opens it', () => {
  const { controller, shownWindows, sentEvents } = start();
  controller.openAndCheck();
  expect(shownWindows).toEqual(['main']);
  expect(sentEvents).toContainEqual(['main', 'desktop-update:open']);
});

test.each([
  ['net::ERR_TIMED_OUT', true, 'network'],
  ['Server answered http 503', false, 'network'],
  ['sha512 mismatch', true, 'invalid-release'],
  ['disk full', true, 'download'],
  ['disk full', false, 'unknown'],
])('the error "%s" (during a download: %s) is classified as %s', (message, isDownload, code) => {
  expect(classifyUpdateError(new Error(message), isDownload)).toBe(code);
});

test.each<[string, Partial<Release>, object]>([
  [
    'texts are cleaned and cut',
    { name: ' a\u0007\r\nb ', version: '9'.repeat(90) },
    { releaseName: 'a\nb', availableVersion: '9'.repeat(80) },
  ],
  ['an invalid date is left out', { date: 'soon' }, { releaseDate: undefined }],
  [
    'the notes of several versions are joined, without empty ones',
    { notes: [{ version: '2', note: 'New' }, { version: '1' }, { note: 'Old' }] },
    { releaseNotes: '2\nNew\n\nOld' },
  ],
])('of a release, %s', (_rule, release, fields) => {
  expect(readRelease({ version: '2', ...release })).toMatchObject(fields);
});
