/**
 * Holds the German text of the maintenance banner, with the time window written into the string
 * rather than filled in through a placeholder.
 */
export const banner = {
  'banner.maintenance':
    'Geplante Wartung: 20. März, 2–4 Uhr UTC. Cloud-Modelle sind möglicherweise kurzzeitig nicht verfügbar.',
};
