import { OWN_KEY_PROVIDER_ENTRIES } from './providers';

/** A model with any of these in its id is outdated, or does something other than chat. */
const HIDDEN_PARTS = [
  'embed',
  'tts',
  'text-to-speech',
  'whisper',
  'dall-e',
  'dall-3',
  'moderation',
  'audio',
  'realtime',
  'speech',
  'turbo-instruct',
  'quantized',
  'image',
  'imagine',
  'video',
  'stt',
  'transcribe',
  'sora',
  'davinci',
  'babbage',
  'curie',
  'text-ada',
  'codex',
  'computer-use',
  'deep-research',
];

const FINE_TUNED = /^ft:/;
/** "-20260131" or "-2026-01-31", before a dash or the end. */
const DATED_SNAPSHOT = /-(20\d{6}|202\d-\d\d-\d\d)(?=-|$)/;
/** "-0131", with or without "-preview". */
const MONTH_AND_DAY = /-(0[1-9]|1[0-2])([0-2]\d|3[01])(-preview)?$/;

const OUTDATED_BY_PROVIDER: ReadonlyMap<string, RegExp | undefined> = new Map(
  OWN_KEY_PROVIDER_ENTRIES.map(([id, { outdatedModelIds }]) => [id, outdatedModelIds]),
);

/** Whether a model in a provider's list is not to be offered as a chat model. */
export function shouldHideDiscoveredModel(provider: string, modelId: string): boolean {
  // The folders of a file say nothing about the model.
  const id = modelId.toLowerCase().replace(/^([/~.]|[a-z]:\\).*[/\\]/, '');
  return (
    HIDDEN_PARTS.some((part) => id.includes(part)) ||
    [FINE_TUNED, DATED_SNAPSHOT, MONTH_AND_DAY].some((pattern) => pattern.test(id)) ||
    (OUTDATED_BY_PROVIDER.get(provider)?.test(id) ?? false)
  );
}
