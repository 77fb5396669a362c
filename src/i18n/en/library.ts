/**
 * Texts of the picker for library files, with separate messages for a list that is empty, a list
 * that couldn't load and single files that couldn't be fetched.
 */
export const library = {
  'library.picker.desc': 'Pick files from your File Library.',
  'library.picker.empty': 'Your File Library is empty.',
  'library.picker.failed': "Couldn't load the File Library. Try again.",
  'library.picker.add': 'Add',
  'library.picker.attach': 'Attach',
  'library.picker.fetch_failed': "Some files couldn't be fetched.",
} as const;
