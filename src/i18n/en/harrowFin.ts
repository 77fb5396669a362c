/**
 * Labels that tell learned memories from those the user added, and the texts that ask before one
 * is deleted; the body states the effect on later chats.
 */
export const harrowFin = {
  'harrow_fin.source.auto': 'Learned from conversations',
  'harrow_fin.source.manual': 'Added by you',
  'harrow_fin.delete_confirm_title': 'Delete this memory?',
  'harrow_fin.delete_confirm_body': 'Zibbo will no longer use it in your chats.',
  'harrow_fin.delete_confirm_action': 'Delete',
  'harrow_fin.delete_tooltip': 'Remove',
} as const;
