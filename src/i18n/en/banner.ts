export const banner = {
  'banner.maintenance': 'Maintenance',
} as const;
