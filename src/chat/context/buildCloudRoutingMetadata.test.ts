/*
 * Checks that the offsets of an app mention fit the prompt that a cloud turn sends, not the stored
 * message. The two can differ in length, because the model's form of a message may lose leading
 * spaces.
 */
import { expect, test } from 'vitest';
import type { Conversation } from '../../foundation/records/conversation';
import { newQuestion } from '../messageRecords';
import { DEFAULT_MODEL } from '../models/modelCatalog';
import { buildCloudRoutingMetadata } from './buildCloudRoutingMetadata';
import { messageTextForModel } from './messageTextForModel';

test('a mention of an app after a pasted text keeps its position, even if that text begins with spaces', () => {
  const pasted = '    return cheese';
  const content = `${pasted}\n\nCompare with Drive`;
  const start = content.indexOf('Drive');
  const app = { version: 1, refId: 'r', connectionId: 'c', connectorId: 'drive', displayName: 'Drive' };
  const block = { id: 'p', start: 0, end: pasted.length, lineCount: 1, charCount: pasted.length, language: 'Text' };
  const facts = { conversationId: 'c', content, attachments: [], pastedBlocks: [block], createdAt: '' };
  const userMessage = newQuestion(facts, [{ ...app, start, end: start + 5 }]);
  const cloud = buildCloudRoutingMetadata({
    model: DEFAULT_MODEL,
    conversation: { id: 'c', title: 'Cheese', projectId: null } as Conversation,
    isNamed: false,
    userMessage,
    assistantMessageId: 'a',
    userPrompt: messageTextForModel(userMessage) ?? '',
    manualSystemPrompt: null,
    messages: [userMessage],
  });
  const [mention] = cloud?.connectorReferences ?? [];
  // Slicing the prompt itself proves the shift: with the stored offsets, a shortened prompt would
  // give the wrong characters.
  expect(cloud?.userPrompt.slice(mention?.start, mention?.end)).toBe('Drive');
});
