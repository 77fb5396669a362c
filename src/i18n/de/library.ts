/**
 * German text for picking files from the user's file library. Two failures are kept apart:
 * 'failed' means the library itself didn't load, while 'fetch_failed' means that some of the files
 * couldn't be retrieved.
 */
export const library = {
  'library.picker.desc': 'Wähle Dateien aus deiner Dateibibliothek.',
  'library.picker.empty': 'Deine Dateibibliothek ist leer.',
  'library.picker.failed': 'Die Dateibibliothek konnte nicht geladen werden. Versuche es erneut.',
  'library.picker.add': 'Hinzufügen',
  'library.picker.attach': 'Anhängen',
  'library.picker.fetch_failed': 'Einige Dateien konnten nicht abgerufen werden.',
};
