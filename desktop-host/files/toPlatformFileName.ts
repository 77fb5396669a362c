const FALLBACK_NAME = 'Quorvanel-file.bin';

/** Windows has names and characters of its own that no file can have. Everywhere else a checked name is fine. */
export function toPlatformFileName(name: string, platform: NodeJS.Platform = process.platform): string {
  if (platform !== 'win32') return name;
  const allowed = name.replace(/[<>:"|?*]/g, '_').replace(/[. ]+$/, '');
  return (/^(con|prn|aux|nul|com[1-9]|lpt[1-9])(\.|$)/i.test(allowed) ? `_${allowed}` : allowed) || FALLBACK_NAME;
}
