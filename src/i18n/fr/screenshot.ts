/**
 * French texts for capturing a screen area, marking it up and saving it. "Annuler" serves both
 * cancel and undo, so the toolbar's cancel reads "Abandonner la capture" to stay distinct. A
 * refused permission has its own message, apart from a general failure.
 */
export const screenshot = {
  'screenshot.hint': 'Faites glisser pour sélectionner une zone · Esc pour annuler',
  'screenshot.confirm': 'Confirmer',
  'screenshot.copied_to_clipboard': 'Copié dans le presse-papiers',
  'screenshot.cancel': 'Annuler',
  'screenshot.tool.rectangle': 'Rectangle',
  'screenshot.tool.text': 'Texte',
  'screenshot.tool.undo': 'Annuler',
  'screenshot.tool.redo': 'Rétablir',
  'screenshot.tool.download': 'Enregistrer dans un fichier',
  'screenshot.tool.cancel': 'Abandonner la capture',
  'screenshot.tool.confirm': 'Confirmer',
  'screenshot.loupe.copy_color_hint': '{shortcut} pour copier la couleur',
  'screenshot.loupe.copied': 'Copié !',
  'screenshot.refused':
    'Votre bureau n’autorise pas les applications à voir l’écran. Réessayez, et il vous reposera la question.',
  'screenshot.failed': 'Impossible de capturer l’écran',
};
