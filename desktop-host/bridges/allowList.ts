/**
 * Tells whether a channel is on the list. The bridge shares its world with the page's scripts, so the test uses nothing
 * that they could have replaced, and takes only real text: an object could name another channel each time it is read.
 */
export function createAllowList<Channel extends string>(channels: Record<Channel, true>): (channel: string) => boolean {
  const allowed: Record<string, true> = Object.assign(Object.create(null), channels);
  return (channel) => typeof channel === 'string' && allowed[channel] === true;
}
