import { expect, test } from 'vitest';
import { createMainWindowLeaseGuard } from './mainWindowLease';
import type { AppWindow, ChannelCall, PageFrame } from './platform/platform';
import { createSenderChecks } from './senderChecks';

const ENTRY = 'quorvanel://app/index.html';

function createWindow(id: number, url: string) {
  const page = { id, isDestroyed: false, mainFrame: { parent: null, url } };
  return { isDestroyed: false, page } as AppWindow;
}

const main = createWindow(1, `${ENTRY}#/settings`);
const popup = createWindow(2, `${ENTRY}?window=quick-ask`);
const checks = createSenderChecks({
  trustedEntry: { kind: 'packaged-app', entryUrl: ENTRY },
  mainLease: createMainWindowLeaseGuard(() => main.page.id),
  getMainWindow: () => main,
});

const callFrom = (window: AppWindow, frame: PageFrame | null = window.page.mainFrame): ChannelCall => ({
  page: window.page,
  frame,
});
const subFrame: PageFrame = { parent: main.page.mainFrame, url: ENTRY };
const foreign = createWindow(1, 'quorvanel://app/other.html');

const gates: Record<string, (call: ChannelCall) => unknown> = {
  document: (call) => checks.assertTrustedMainFrameSender(call, [main], 'Desktop update check'),
  window: (call) => checks.assertSenderWindow(call, [undefined, popup], 'Quick Ask'),
  file: checks.assertMainDocumentSender,
  storage: checks.captureTrustedMainLease,
  capture: (call) => checks.assertScreenCaptureSender(call, [main, popup]),
};

test.each([
  ['document', 'the main window', callFrom(main), undefined],
  ['document', 'another window', callFrom(popup), 'Desktop update check is unavailable to this window'],
  ['document', 'a sub-frame', callFrom(main, subFrame), 'Desktop update check is unavailable to this document'],
  ['document', 'a removed frame', callFrom(main, null), 'Desktop update check is unavailable to this document'],
  ['window', 'the popup', callFrom(popup), undefined],
  ['window', 'the main window', callFrom(main), 'Quick Ask is unavailable to this window'],
  ['file', 'the main window', callFrom(main), undefined],
  ['file', 'a sub-frame', callFrom(main, subFrame), 'Native file access is available only to the main document'],
  ['storage', 'the main window', callFrom(main), undefined],
  ['storage', 'another window', callFrom(popup), 'Local profile IPC is available only to the main window'],
  ['storage', 'a sub-frame', callFrom(main, subFrame), 'Supabase auth storage is available only to the main window'],
  ['capture', 'the popup', callFrom(popup), undefined],
  ['capture', 'a sub-frame', callFrom(main, subFrame), 'Screen capture is unavailable to this document'],
])('the %s check of a call from %s', (gate, _sender, call, refusal) => {
  const pass = () => gates[gate]?.(call);
  if (refusal) expect(pass).toThrow(refusal);
  else expect(pass).not.toThrow();
});

test('pages with another document or a closed window are refused', () => {
  let mainWindow = foreign;
  const { assertTrustedMainFrameSender, assertMainDocumentSender } = createSenderChecks({
    trustedEntry: { kind: 'packaged-app', entryUrl: ENTRY },
    mainLease: createMainWindowLeaseGuard(() => 1),
    getMainWindow: () => mainWindow,
  });
  expect(() => assertMainDocumentSender(callFrom(foreign))).toThrow('only to the main document');

  mainWindow = { ...main, isDestroyed: true };
  expect(() => assertTrustedMainFrameSender(callFrom(mainWindow), [mainWindow], 'X')).toThrow('to this window');
});
