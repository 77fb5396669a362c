/**
 * German labels for the quick question window. They separate sending to the current chat from
 * starting a new one, and 'new_chat' is the short form of the latter.
 */
export const quickAsk = {
  'quick_ask.placeholder': 'Frag mich alles',
  'quick_ask.send': 'Senden',
  'quick_ask.screenshot': 'Bildschirmfoto',
  'quick_ask.new_chat': 'Neuer Chat',
  'quick_ask.send_to_chat': 'An aktuellen Chat senden',
  'quick_ask.start_new': 'Neuen Chat starten',
};
