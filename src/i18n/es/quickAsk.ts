/**
 * Spanish texts for quick questions, which can go to the current chat or start a new one.
 */
export const quickAsk = {
  'quick_ask.placeholder': 'Pregunta algo',
  'quick_ask.send': 'Enviar',
  'quick_ask.screenshot': 'Captura de pantalla',
  'quick_ask.new_chat': 'Nueva conversación',
  'quick_ask.send_to_chat': 'Enviar al chat actual',
  'quick_ask.start_new': 'Iniciar una nueva conversación',
};
