/*
 * Renders the ids of the usable image models to check that the hook re-renders its component when
 * only the models store changes.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useUsableModels } from './modelAccess';
import { builtInModelsData, useModelsStore } from './modelsStore';

function ImageModels() {
  return useUsableModels('image')
    .map(({ id }) => id)
    .join();
}

test('the list of models is updated when a provider becomes usable', async () => {
  useModelsStore.setState(builtInModelsData());
  const screen = await render(<ImageModels />);
  const cloudModels = 'cloud-gpt-image-2,cloud-grok-imagine-image,cloud-gemini-3.1-flash-image';
  await expect.element(screen.container).toHaveTextContent(cloudModels);
  // The check above also accepts a part of the text, so this one rules out further models.
  expect(screen.container.textContent).toBe(cloudModels);

  // Google ranks after xai, so its newly usable model must directly follow
  // cloud-grok-imagine-image.
  const google = { provider: 'google', apiKey: 'k', baseUrl: null, isVerified: true };
  useModelsStore.setState({ providerConfigs: { google } });
  await expect.element(screen.container).toHaveTextContent('grok-imagine-image,gemini-3.1-flash-image,');
});
