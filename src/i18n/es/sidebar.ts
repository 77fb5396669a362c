/**
 * Spanish sidebar texts; collapse and expand are separate labels, one for each state.
 */
export const sidebar = {
  'sidebar.title.chat': 'Chats',
  'sidebar.search': 'Buscar',
  'sidebar.new_chat': 'Nueva conversación',
  'sidebar.collapse': 'Contraer barra lateral',
  'sidebar.resize': 'Arrastra para cambiar el ancho',
  'sidebar.expand': 'Expandir barra lateral',
};
