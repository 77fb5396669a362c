import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { openSettings } from '../../places/openSettings';
import { useSettingsRequest } from './useSettingsRequest';

test('the settings are open before the next key press', async () => {
  const { result } = await renderHook(() => useSettingsRequest());
  openSettings('models');
  await Promise.resolve(); // the browser handles no event in the meantime
  expect(result.current).toMatchObject({ isOpen: true, place: { page: 'models' } });
});
