/** Returns the greeting for an hour of the user's day. */
export function greetingKey(hour: number) {
  if (hour < 12) return 'welcome.greeting.morning';
  if (hour < 18) return 'welcome.greeting.afternoon';
  if (hour < 22) return 'welcome.greeting.evening';
  return 'welcome.greeting.night';
}
