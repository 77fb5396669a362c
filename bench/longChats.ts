// Scrolls conversations of three lengths back to their beginning with the wheel, and then jumps to their end and back.
// Every 100 messages should take equally long, and so should the jumps.
// Run it with everything built: node bench/longChats.mjs
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { appWindow, signUp, start } from './app.mjs';
import { openProfile, timeOf } from './openProfile';

const LENGTHS = [500, 1_000, 2_000];
const WHEEL_PX = 1_500;

const folder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));
const subject = appWindow(folder, { flags: ['--headless'] });
await signUp(subject);
fillProfile();
const { page, end } = await start(subject);
await page.setViewportSize({ width: 1280, height: 800 });
const busyTime = await measureBusyTime(page);
for (const length of LENGTHS) {
  await page
    .getByRole('button', { name: `${length} messages` })
    .first()
    .click();
  await page.locator(`[data-message-id="${length}-${length - 1}"]`).waitFor();
  await setTimeout(3_000);
  const steps = await scrollToStart(length);
  console.log(`${length} messages, ms for each 100 of them: ${steps.join(', ')}`);
  console.log(
    `  to the end: ${await timeOfClick('Jump to latest')} ms, to the start: ${await timeOfClick('Back to start')} ms`,
  );
}
await end();
rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

function fillProfile(): void {
  const profile = openProfile(folder);
  for (const length of LENGTHS) {
    profile.addConversation(`c${length}`, `${length} messages`, timeOf(length), length);
    const texts = Array.from({ length }, (_, n) => ({
      id: `${length}-${n}`,
      conversation_id: `c${length}`,
      role: n % 2 ? ('assistant' as const) : ('user' as const),
      content: n % 2 ? sampleReply(n) : `Question ${n}: what does this mean for the next step?`,
      created_at: timeOf(n),
    }));
    profile.addMessages(texts);
  }
  profile.close();
}

function sampleReply(n: number): string {
  const code = `\`\`\`ts\n${'const value = compute(12);\n'.repeat(5 + (n % 17))}\`\`\``;
  const text = 'Some words of a **usual** message with `code` in it. '.repeat(4 + (n % 13));
  return `### Step ${n}\n\n${text}\n\n- one thing\n- another\n\n${n % 5 ? text : code}`;
}

/** Returns the time for each 100 messages, from the end to the beginning. */
async function scrollToStart(length: number): Promise<number[]> {
  const steps: number[] = [];
  await page.mouse.move(640, 400);
  let last = { index: length, busyMs: await busyTime() };
  while (last.index > 2) {
    await page.mouse.wheel(0, -WHEEL_PX);
    const index = await firstVisible();
    if (index > Math.max(2, last.index - 100)) continue;
    const busyMs = await busyTime();
    steps.push(Math.round(((busyMs - last.busyMs) / (last.index - index)) * 100));
    last = { index, busyMs };
  }
  return steps;
}

/** Returns the index of the first visible message, after the next frames. */
function firstVisible(): Promise<number> {
  return page.evaluate(async () => {
    for (let frame = 0; frame < 2; frame++) await new Promise((done) => requestAnimationFrame(done));
    const messages = [...document.querySelectorAll<HTMLElement>('.message-stream [data-message-id]')];
    const first = messages.find((message) => message.getBoundingClientRect().bottom > 100);
    return Number(first?.dataset.messageId?.split('-')[1]);
  });
}

async function timeOfClick(button: string): Promise<number> {
  const before = await busyTime();
  await page.getByRole('button', { name: button }).click();
  await setTimeout(1_500);
  return Math.round((await busyTime()) - before);
}

/**
 * Returns a function that reads for how long the page has used the processor, in ms. Other programs have little
 * influence on this time.
 */
async function measureBusyTime(page: Page): Promise<() => Promise<number>> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  return async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return 1_000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0);
  };
}
