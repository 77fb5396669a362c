/*
 * Runs the image methods of two providers against a stubbed global fetch, and checks both what
 * they send and what they make of the reply. Each case installs its own stub before it calls a
 * provider, so none depends on the order of the tests.
 */
import { describe, expect, test, vi } from 'vitest';
import { GoogleProvider } from '../googleProvider';
import { XaiProvider } from '../xaiProvider';

const KEY = 'secret-key-1';
const xai = new XaiProvider({ apiKey: KEY });
const google = new GoogleProvider({ apiKey: KEY, customBaseUrl: 'https://proxy.example' });
const SOURCE = 'data:image/webp;base64,QQ==';

function answerWith(body: unknown, status = 200) {
  const fetchStub = vi.fn<typeof fetch>(async () => Response.json(body, { status }));
  vi.stubGlobal('fetch', fetchStub);
  return () => {
    // Reads the first call only. That is the image request as long as the sources are data URLs,
    // since Google's sources at other addresses are fetched beforehand.
    const [url, init] = fetchStub.mock.calls[0] ?? [];
    return { url, body: JSON.parse(String(init?.body)) };
  };
}

test('xAI edits the first source image, in the nearest aspect ratio that it supports', async () => {
  const sent = answerWith({ data: [{ b64_json: 'QUJD' }, { url: 'x' }] });
  // 1024 / 1280 is 0.8. The ratios for xAI have no 4:5, and 3:4 (0.75) is nearer than 1:1, so 3:4
  // is expected below. The second source must not be sent, and the reply's entry without base64
  // data must be dropped.
  const request = { modelId: 'grok-imagine-image', prompt: 'A fox', size: '1024x1280', sourceImageUrls: [SOURCE, 'x'] };
  expect(await xai.generateImages(request)).toEqual([
    { dataUrl: 'data:image/jpeg;base64,QUJD', mimeType: 'image/jpeg' },
  ]);
  expect(sent().url).toBe('https://api.x.ai/v1/images/edits');
  expect(sent().body).toMatchObject({ n: 1, aspect_ratio: '3:4', image: { url: SOURCE } });
});

test('Google generates images at its own address, even with a custom base URL', async () => {
  // Has no mimeType, so the result falls back to PNG.
  const part = { inlineData: { data: 'QUJD' } };
  const sent = answerWith({ candidates: [{ content: { parts: [{ text: 'Here' }, part] } }] });
  const request = { modelId: 'gemini-3.1-flash-image', prompt: 'A fox', size: '1024x1280', sourceImageUrls: [SOURCE] };
  expect(await google.generateImages(request)).toEqual([
    { dataUrl: 'data:image/png;base64,QUJD', mimeType: 'image/png' },
  ]);
  expect(sent().url).toMatch(
    /^https:\/\/generativelanguage\.googleapis\.com\/v1beta\/models\/gemini-3\.1-flash-image:/,
  );
  expect(sent().body.contents[0].parts[1]).toEqual({ inlineData: { mimeType: 'image/webp', data: 'QQ==' } });
  expect(sent().body.generationConfig.imageConfig).toEqual({ aspectRatio: '4:5' });
});

describe('without an image, the error gives the reason', () => {
  // 'large' is no width and height, so these requests carry no aspect ratio.
  const request = { modelId: 'm', prompt: 'A fox', size: 'large' };
  test.each([
    [xai, {}, 200, /returned no image/],
    [xai, { error: { message: 'Not today' } }, 400, 'Not today'],
    [google, { promptFeedback: { blockReason: 'OTHER' } }, 200, /image request was declined .*\(OTHER\)/],
    [google, { candidates: [{ finishReason: 'IMAGE_SAFETY' }] }, 200, /image was declined .*\(IMAGE_SAFETY\)/],
    [google, { candidates: [{ finishReason: 'STOP' }] }, 200, /returned no image/],
  ])('%#', async (provider, body, status, message) => {
    answerWith(body, status);
    await expect(provider.generateImages(request)).rejects.toThrow(message);
  });

  test('except after an abort, which is passed on', async () => {
    vi.stubGlobal('fetch', () => Promise.reject(new DOMException('Aborted', 'AbortError')));
    await expect(xai.generateImages(request)).rejects.toMatchObject({ name: 'AbortError' });
  });
});
