/**
 * Returns a function that checks whether a channel is on the list. The page's scripts could replace global functions,
 * so the check uses none. It accepts only strings, because an object could name another channel each time it is read.
 */
export function createAllowList<Channel extends string>(channels: Record<Channel, true>): (channel: string) => boolean {
  const allowed: Record<string, true> = Object.assign(Object.create(null), channels);
  return (channel) => typeof channel === 'string' && allowed[channel] === true;
}
