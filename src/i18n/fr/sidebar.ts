/**
 * French sidebar texts; collapse and expand are separate labels, one for each state.
 */
export const sidebar = {
  'sidebar.title.chat': 'Conversations',
  'sidebar.search': 'Rechercher',
  'sidebar.new_chat': 'Nouvelle conversation',
  'sidebar.collapse': 'Replier la barre latérale',
  'sidebar.resize': 'Faire glisser pour redimensionner',
  'sidebar.expand': 'Déplier la barre latérale',
};
