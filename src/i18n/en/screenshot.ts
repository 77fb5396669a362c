/**
 * Texts for taking a screenshot: the hint for selecting an area, the drawing tools, the loupe that
 * copies a color, and the errors. `refused` is for a desktop that denied access to the screen and
 * tells the user that a new try asks again, while `failed` covers a picture that couldn't be taken
 * and gives no cause.
 */
export const screenshot = {
  'screenshot.hint': 'Drag to select an area · Press Esc to cancel',
  'screenshot.confirm': 'Confirm',
  'screenshot.copied_to_clipboard': 'Copied to clipboard',
  'screenshot.cancel': 'Cancel',
  'screenshot.tool.rectangle': 'Rectangle',
  'screenshot.tool.text': 'Text',
  'screenshot.tool.undo': 'Undo',
  'screenshot.tool.redo': 'Redo',
  'screenshot.tool.download': 'Save to file',
  'screenshot.tool.cancel': 'Cancel',
  'screenshot.tool.confirm': 'Confirm',
  'screenshot.loupe.copy_color_hint': 'Press {shortcut} to copy color',
  'screenshot.loupe.copied': 'Copied!',
  'screenshot.refused':
    'Your desktop was told not to let apps see the screen. Try again, and it will ask you once more.',
  'screenshot.failed': "Couldn't take a picture of the screen",
} as const;
