import type { BusClient } from './busClient';

const SERVICE = 'org.a11y.Bus';

/** Resolves to whether a screen reader or another tool for people with disabilities reads what windows show. */
export async function hasScreenReader(bus: BusClient): Promise<boolean> {
  const getProperty = 'org.freedesktop.DBus.Properties.Get';
  try {
    return await bus.call<boolean>(SERVICE, '/org/a11y/bus', getProperty, 'ss', ['org.a11y.Status', 'IsEnabled']);
  } catch {
    return false; // no such service
  }
}
