/*
 * Runs `contextUsage` through a table of conversations and compares the model name and token count
 * that it returns. Each case gives the messages, the selected panel or null for a single model,
 * and the expected result. The single model is the default one throughout, so a mismatch is made
 * by changing the reply instead.
 */
import { expect, test } from 'vitest';
import { DEFAULT_MODEL } from '../../chat/models/modelCatalog';
import type { Message } from '../../foundation/records/message';
import type { ModelDescriptor } from '../../foundation/records/model';
import { contextUsage } from './contextUsage';

/**
 * The completion is fixed at 5 tokens, so a case expects its prompt plus 5: 90 becomes 95.
 */
const usage = (promptTokens: number) => ({ promptTokens, completionTokens: 5 });

/**
 * `facts` is spread last, so a case can replace any default, such as the role, or `meta` with
 * null.
 */
function reply(promptTokens: number, facts: Partial<Message> = {}): Message {
  const meta = { ...usage(promptTokens), timeToFirstTokenMs: 1, totalTimeMs: 2 };
  return { role: 'assistant', modelId: 'gpt-5.6-luna', meta, contentBlocks: null, ...facts } as Message;
}

/**
 * The windows differ so that the share decides and not the count. In `turn(45, 300)` the small
 * model fills 50 of 100, which is 0.5, and the large one 305 of 1000, which is 0.305, so the small
 * one is shown.
 */
const PANEL = [
  { id: 'small', displayName: 'Small', maxTokens: 100 },
  { id: 'large', displayName: 'Large', maxTokens: 1000 },
] as ModelDescriptor[];
/** A committee reply with the tokens that the small and the large model used. */
const turn = (small: number, large: number | null) =>
  reply(7, {
    contentBlocks: [
      {
        type: 'committee',
        responses: [
          { modelId: 'large', usage: large && usage(large) },
          { modelId: 'small', usage: usage(small) },
        ],
      } as never,
    ],
  });

test.each<[rule: string, messages: Message[], panel: ModelDescriptor[] | null, name: string | null, tokens?: number]>([
  ['counts the latest reply', [reply(10), reply(90)], null, 'GPT-5.6 Luna', 95],
  ['ignores an unanswered question', [reply(90), reply(0, { role: 'user' })], null, 'GPT-5.6 Luna', 95],
  ['is null if the latest reply has no counts', [reply(90), reply(0, { meta: null })], null, null],
  ['is null if another model gave the latest reply', [reply(90, { modelId: 'cloud-other' })], null, null],
  ['is null for an empty conversation', [], null, null],
  ['shows the fullest model of a panel', [turn(45, 300)], PANEL, 'Small', 50],
  ['is null unless all models of a panel have counts', [turn(45, null)], PANEL, null],
  ['is null for a single reply if a panel is selected', [reply(90)], PANEL, null],
  ['is null for the reply of a panel if a single model is selected', [turn(45, 300)], null, null],
])('%s', (_rule, messages, panel, modelName, tokens) => {
  const shown = contextUsage(messages, DEFAULT_MODEL, panel);
  // A null on either side passes through `&&` unchanged, so cases without a name expect null
  // itself.
  expect(shown && [shown.modelName, shown.tokens]).toEqual(modelName && [modelName, tokens]);
});
