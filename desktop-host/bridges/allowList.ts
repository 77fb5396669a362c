/**
 * An allow-list of channels. The bridge shares its world with the page's scripts, so the test uses nothing that they
 * could have replaced, and takes only real text: an object could name another channel each time it is read.
 */
export function createAllowList(channels: string[]): (channel: unknown) => boolean {
  const allowed: Record<string, true> = Object.create(null);
  for (const channel of channels) allowed[channel] = true;
  return (channel) => typeof channel === 'string' && allowed[channel] === true;
}
