/**
 * German text for taking a screenshot: selecting an area, drawing on it, picking a colour and
 * saving. {shortcut} opens its sentence, so the caller supplies the key name as it should appear.
 * Confirm and cancel exist both at the top level and under 'tool' with the same wording, so a
 * change to one doesn't reach the other. 'refused' covers a desktop that doesn't let apps see the
 * screen and says that a retry asks again, while 'failed' covers a capture that didn't work.
 */
export const screenshot = {
  'screenshot.hint': 'Bereich durch Ziehen auswählen · Esc bricht ab',
  'screenshot.confirm': 'Bestätigen',
  'screenshot.copied_to_clipboard': 'In die Zwischenablage kopiert',
  'screenshot.cancel': 'Abbrechen',
  'screenshot.tool.rectangle': 'Rechteck',
  'screenshot.tool.text': 'Text',
  'screenshot.tool.undo': 'Rückgängig',
  'screenshot.tool.redo': 'Wiederholen',
  'screenshot.tool.download': 'In Datei speichern',
  'screenshot.tool.cancel': 'Abbrechen',
  'screenshot.tool.confirm': 'Bestätigen',
  'screenshot.loupe.copy_color_hint': '{shortcut} kopiert die Farbe',
  'screenshot.loupe.copied': 'Kopiert!',
  'screenshot.refused':
    'Apps dürfen auf diesem Desktop den Bildschirm nicht sehen. Versuche es noch einmal, dann wirst du erneut gefragt.',
  'screenshot.failed': 'Der Bildschirm konnte nicht aufgenommen werden',
};
