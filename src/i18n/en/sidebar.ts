/**
 * Texts of the sidebar, with separate labels for collapsing and expanding it, since the same
 * control may need either.
 */
export const sidebar = {
  'sidebar.title.chat': 'Chats',
  'sidebar.search': 'Search',
  'sidebar.new_chat': 'New conversation',
  'sidebar.collapse': 'Collapse sidebar',
  'sidebar.resize': 'Drag to resize',
  'sidebar.expand': 'Expand sidebar',
} as const;
