/**
 * French wording for the desktop quick-ask box: greeting, input hint, send label and failed-send
 * message.
 */
export const desktopZibbo = {
  'desktop_zibbo.quick_ask.prompt': 'Quoi de neuf ?',
  'desktop_zibbo.quick_ask.placeholder': 'Demandez-moi ce que vous voulez…',
  'desktop_zibbo.quick_ask.send': 'Demander à Quorvanel',
  'desktop_zibbo.quick_ask.error': 'Je n’ai pas pu l’envoyer. Veuillez réessayer.',
};
