/*
 * Checks the hours on both sides of each change of greeting: 11 and 12, 17 and 18, 21 and 22.
 */
import { expect, test } from 'vitest';
import { greetingKey } from './greetingKey';

test.each([
  [0, 'morning'],
  [11, 'morning'],
  [12, 'afternoon'],
  [17, 'afternoon'],
  [18, 'evening'],
  [21, 'evening'],
  [22, 'night'],
])('at %i o’clock it is %s', (hour, greeting) => {
  expect(greetingKey(hour)).toBe(`welcome.greeting.${greeting}`);
});
