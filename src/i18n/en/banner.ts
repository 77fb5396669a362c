/**
 * Holds the text of the maintenance notice, with date and hours written into it instead of
 * placeholders, so a new window needs a new text in each language.
 */
export const banner = {
  'banner.maintenance': 'Scheduled maintenance: March 20, 2–4 AM UTC. Cloud models may be briefly unavailable.',
} as const;
