import { expect, test } from 'vitest';
import { splitPastedBlocks } from '../chat/context/pastedBlocks';
import type { ConnectorReference } from '../foundation/records/connectorReference';
import { IMAGE_STYLE_TEMPLATES } from '../render/imageStyles/imageStyleTemplates';
import { composeMessage } from './composeMessage';
import { createPastedBlock } from './context/createPastedBlock';

const reference = (start: number, end: number) => ({ refId: `${start}`, start, end }) as ConnectorReference;

test('blocks come before the typed text, and references move with it', () => {
  const references = [reference(2, 7), reference(6, 8)];
  const message = composeMessage({ text: '  hello  ', references, blocks: [createPastedBlock('X')] });
  expect(message.text).toBe('X\n\nhello');
  expect(message.pastedBlocks).toMatchObject([{ start: 0, end: 1, language: 'Text', charCount: 1 }]);
  // The second one included white space that was removed.
  expect(message.connectorReferences).toEqual([{ ...references[0], start: 3, end: 8 }]);
});

test('the chat can split the message into its blocks again', () => {
  const [template] = IMAGE_STYLE_TEMPLATES;
  if (!template) throw new Error('There are no styles');
  const style = { ...template, label: 'Style' };
  const blocks = [createPastedBlock('one\n'), createPastedBlock('two')];
  const { text, pastedBlocks } = composeMessage({ text: 'typed', blocks, style, hasImage: true });
  const { pastes, visibleText } = splitPastedBlocks(text, pastedBlocks);
  expect(pastes.map((paste) => paste.text)).toEqual([`[Image style]\n${template.directive}`, 'one\n', 'two']);
  expect(visibleText).toBe('typed');
  expect(pastedBlocks[0]).toMatchObject({ imageStyleId: template.id, imageReferenceCount: 1 });
});

test('without typed text, the message consists of its blocks', () => {
  const message = composeMessage({ text: ' \n', references: [reference(0, 1)], blocks: [createPastedBlock('X')] });
  expect(message).toMatchObject({ text: 'X', connectorReferences: [] });
});
