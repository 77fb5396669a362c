const FALLBACK_NAME = 'Quorvanel-file.bin';

/** Replaces names and characters that Windows doesn't allow. On other systems, a validated name needs no change. */
export function toPlatformFileName(name: string, platform: NodeJS.Platform = process.platform): string {
  if (platform !== 'win32') return name;
  const allowed = name.replace(/[<>:"|?*]/g, '_').replace(/[. ]+$/, '');
  return (/^(con|prn|aux|nul|com[1-9]|lpt[1-9])(\.|$)/i.test(allowed) ? `_${allowed}` : allowed) || FALLBACK_NAME;
}
