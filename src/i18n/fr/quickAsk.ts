/**
 * French quick-ask labels, which keep sending to the current conversation apart from starting a
 * new one.
 */
export const quickAsk = {
  'quick_ask.placeholder': 'Demandez quelque chose',
  'quick_ask.send': 'Envoyer',
  'quick_ask.screenshot': 'Capture d’écran',
  'quick_ask.new_chat': 'Nouvelle conversation',
  'quick_ask.send_to_chat': 'Envoyer à la conversation actuelle',
  'quick_ask.start_new': 'Démarrer une nouvelle conversation',
};
