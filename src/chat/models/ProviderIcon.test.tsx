/*
 * Renders the icons of the known providers and an unknown one in a real browser, and compares the
 * drawings by width and markup.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { ProviderIcon } from './ProviderIcon';
import { PROVIDER_ICONS } from './providerIcons';
import { PROVIDER_IDENTITIES } from './providerIdentity';

test('every provider has a logo in the given size, and an unknown one shows the mascot', async () => {
  const { container } = await render(
    <div style={{ display: 'flex', gap: 8 }}>
      {[...PROVIDER_IDENTITIES.keys(), 'acme'].map((provider) => (
        <ProviderIcon key={provider} provider={provider} size={24} />
      ))}
    </div>,
  );
  const drawings = [...container.querySelectorAll('svg')];
  expect(drawings.map((svg) => svg.getBoundingClientRect().width)).toEqual(drawings.map(() => 24));
  // The extra drawing is the mascot, which the first identity and 'acme' share.
  expect(new Set(drawings.map((svg) => svg.innerHTML)).size).toBe(PROVIDER_ICONS.size + 1);
  expect(drawings.at(-1)?.innerHTML).toBe(drawings[0]?.innerHTML);
  // Text inside a drawing would appear beside the provider's name.
  expect(container.textContent?.trim()).toBe('');
});
