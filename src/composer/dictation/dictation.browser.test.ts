import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useModelsStore } from '../../chat/models/modelsStore';
import { apiClient } from '../../foundation/api/apiClient';
import type { ProviderConfig } from '../../foundation/records/model';
import { encodeWav, resampleLinear } from './encodeWav';
import { startRecording } from './startRecording';
import { transcribeDictation } from './transcribeDictation';

const SPEECH = encodeWav(new Float32Array(1600).fill(0.5), 16_000);

function keyOf(provider: string, facts: Partial<ProviderConfig> = {}): Record<string, ProviderConfig> {
  return { [provider]: { provider, apiKey: `${provider}-key`, baseUrl: null, isVerified: true, ...facts } };
}

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  useModelsStore.setState({ providerConfigs: {} });
});

test('a recording with another sample rate becomes a 16 kHz file that the browser can read', async () => {
  const samples = resampleLinear(new Float32Array(48_000).fill(0.25), 48_000, 16_000);
  expect(samples.length).toBe(16_000);
  const wav = await encodeWav(samples, 16_000).arrayBuffer();
  const decoded = await new OfflineAudioContext(1, 1, 16_000).decodeAudioData(wav);
  expect([decoded.duration, decoded.numberOfChannels]).toEqual([1, 1]);
  expect(decoded.getChannelData(0)[8000]).toBeCloseTo(0.25, 3);
});

test('a refused microphone is an error, and a recording stopped before it began is empty', async () => {
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new Error('Permission denied'));
  await expect(startRecording().blob).rejects.toThrow('Microphone access denied: Permission denied');
  const recording = startRecording();
  recording.stop();
  recording.cancel();
  expect((await recording.blob).size).toBe(0);
});

interface Case {
  rule: string;
  hasToken?: boolean;
  configs?: Record<string, ProviderConfig>;
  /** Status and body of each response, by a part of its URL. */
  replies?: Record<string, [number, unknown]>;
  result: unknown;
  asked: string[];
}

const CLOUD = '/v1/audio/transcriptions';
const failedCloud = (code: string) => [400, { success: false, error: { code, message: 'Cloud says no' } }] as const;

test.each<Case>([
  {
    rule: 'the cloud is asked first',
    hasToken: true,
    configs: keyOf('openai'),
    replies: { [CLOUD]: [200, { success: true, data: { text: 'hello' } }] },
    result: { ok: true, text: 'hello' },
    asked: [CLOUD],
  },
  {
    rule: "the user's own key is used if the cloud offers no transcription",
    hasToken: true,
    configs: keyOf('openai', { baseUrl: 'https://own.example/api//' }),
    replies: {
      [CLOUD]: [...failedCloud('TRANSCRIPTION_NOT_CONFIGURED')],
      'https://own.example/api/audio/transcriptions': [200, { text: ' hello ' }],
    },
    result: { ok: true, text: 'hello' },
    asked: [CLOUD, 'https://own.example/api/audio/transcriptions'],
  },
  {
    rule: 'a disabled key is not used',
    configs: { ...keyOf('openai'), ...keyOf('xai', { enabled: false }) },
    replies: { 'api.openai.com': [401, { error: { message: 'Bad key' } }] },
    result: { ok: false, reason: 'failed', message: 'OpenAI transcription failed (401): Bad key' },
    asked: ['api.openai.com'],
  },
  {
    rule: 'if the provider fails too, the reason of the cloud is reported',
    hasToken: true,
    configs: keyOf('xai'),
    replies: { [CLOUD]: [...failedCloud('TOO_LONG')], '/stt': [500, 'oops'] },
    result: { ok: false, reason: 'failed', message: 'Cloud says no' },
    asked: [CLOUD, '/stt'],
  },
  {
    rule: 'an expired token is refreshed, and the request sent again',
    hasToken: true,
    replies: { [CLOUD]: [...failedCloud('AUTH_EXPIRED')] },
    result: { ok: false, reason: 'failed', message: 'Cloud says no' },
    asked: [CLOUD, CLOUD],
  },
  { rule: 'without a cloud or a key there is no backend', result: { ok: false, reason: 'no_backend' }, asked: [] },
  {
    rule: 'a cloud that offers no transcription is no backend',
    hasToken: true,
    replies: { [CLOUD]: [...failedCloud('TRANSCRIPTION_NOT_CONFIGURED')] },
    result: { ok: false, reason: 'no_backend' },
    asked: [CLOUD],
  },
])('$rule', async ({ hasToken = false, configs = {}, replies = {}, result, asked }) => {
  vi.spyOn(apiClient, 'hasToken', 'get').mockReturnValue(hasToken);
  vi.spyOn(apiClient, 'attemptTokenRefresh').mockResolvedValue(true);
  useModelsStore.setState({ providerConfigs: configs });
  const fetchSpy = vi.spyOn(window, 'fetch').mockImplementation(async (input) => {
    const [, reply] = Object.entries(replies).find(([part]) => String(input).includes(part)) ?? [];
    if (!reply) throw new Error(`Nothing answers at ${input}`);
    const [status, body] = reply;
    return new Response(typeof body === 'string' ? body : JSON.stringify(body), { status });
  });
  expect(await transcribeDictation(SPEECH, 'de')).toEqual(result);
  expect(fetchSpy.mock.calls.map(([url]) => asked.find((part) => String(url).includes(part)))).toEqual(asked);
  for (const [, init] of fetchSpy.mock.calls) expect(Object.fromEntries(init?.body as FormData).language).toBe('de');
});
