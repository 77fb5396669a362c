/**
 * Shows the progress of a long step in the terminal: how much of it is done, if that is known, and the elapsed time.
 * Starts with the first `update`, because a password prompt may come before it. Logs only the title if there is no
 * terminal.
 * @param {string} title
 */
export function showProgress(title) {
  const { stdout } = process;
  if (!stdout.isTTY) {
    console.log(`${title}…`);
    return { update() {}, end() {} };
  }
  let startedAt = 0;
  /** @type {number | undefined} */
  let percent;
  /** @type {NodeJS.Timeout | undefined} */
  let timer;

  function draw() {
    const seconds = Math.floor((Date.now() - startedAt) / 1000);
    const time = `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
    stdout.write(`\r${title}… ${percent === undefined ? '' : `${percent} %  `}${time}`);
  }

  /** @param {number} [share] from 0 to 1 */
  function update(share) {
    // More work follows the last update.
    if (share !== undefined) percent = Math.max(percent ?? 0, Math.min(99, Math.floor(share * 100)));
    if (timer) return;
    startedAt = Date.now();
    timer = setInterval(draw, 1000);
    draw();
  }

  function end() {
    clearInterval(timer);
    if (timer) stdout.write('\n');
  }

  return { update, end };
}
