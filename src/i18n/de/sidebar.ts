/**
 * German labels for the sidebar. Collapsing and expanding have separate texts, so the label can
 * name what a click will do in the current state.
 */
export const sidebar = {
  'sidebar.title.chat': 'Chats',
  'sidebar.search': 'Suchen',
  'sidebar.new_chat': 'Neuer Chat',
  'sidebar.collapse': 'Seitenleiste einklappen',
  'sidebar.resize': 'Zum Ändern der Breite ziehen',
  'sidebar.expand': 'Seitenleiste ausklappen',
};
