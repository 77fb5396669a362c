import type { Message } from '../../foundation/records/message';
import type { ModelDescriptor } from '../../foundation/records/model';
import { isSameModel } from '../models/modelSelection';
import { isImageAttachment } from './buildMultimodalContent';
import { hasUsableText, messageTextForModel } from './messageTextForModel';

/**
 * Leaves out the questions that a provider has refused for what they contain, such as a file that it can't read.
 * Otherwise it would refuse every later question, too. Any question since the last reply may have been the reason.
 */
export function withoutRefusedQuestions(messages: readonly Message[]): Message[] {
  const refused = new Set<Message>();
  let unanswered: Message[] = [];
  for (const message of messages) {
    if (message.role === 'user') unanswered.push(message);
    if (message.role !== 'assistant') continue;
    if (message.meta?.isRefused) for (const question of unanswered) refused.add(question);
    const isAnswered = message.meta?.failure || (hasUsableText(message) && messageTextForModel(message));
    if (message.meta?.isRefused || isAnswered) unanswered = [];
  }
  return messages.filter((message) => !refused.has(message));
}

/** The texts of Alibaba, SiliconFlow and Zhipu don't mention images. */
const IS_ABOUT_IMAGES = /\bimage|item type in content|not a VLM|content\.type/i;

/**
 * Returns the messages whose images the model has refused: it complained about images when the question had none, so it
 * meant earlier ones, which another model could see.
 */
export function withRefusedImages(messages: readonly Message[], model: ModelDescriptor): ReadonlySet<Message> {
  const end = messages.findLastIndex(({ meta, modelId, content }, index) => {
    if (!meta?.isRefused || !modelId || !isSameModel(modelId, model) || !IS_ABOUT_IMAGES.test(content)) return false;
    const question = messages.slice(0, index).findLast(({ role }) => role === 'user');
    return !question?.attachments.some(isImageAttachment);
  });
  return new Set(messages.slice(0, end + 1));
}
