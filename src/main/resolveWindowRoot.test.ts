import { expect, test } from 'vitest';
import { resolveWindowRoot } from './resolveWindowRoot';

test('an unknown window name is an error', async () => {
  await expect(resolveWindowRoot('https://app/index.html?window=toString')).rejects.toThrow('"toString"');
});
