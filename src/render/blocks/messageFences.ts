import type { Message } from '../../foundation/records/message';
import { type ArtifactFence, containsArtifactWord, parseArtifactFenceInfo } from '../markdown/syntax/artifactFences';
import { type FenceOccurrence, parseCodeFences } from '../markdown/syntax/codeFences';

type Reply = Pick<Message, 'content' | 'contentBlocks'>;

/**
 * The code fences of a reply, numbered as its cards and code blocks are. Each text block is read on its own: a fence
 * that a search or a tool call interrupted ends there, and does not take in the text after it.
 */
export function messageFences(reply: Reply): FenceOccurrence[] {
  return replyTexts(reply)
    .flatMap(parseCodeFences)
    .map((fence, fenceIndex) => ({ ...fence, fenceIndex }));
}

export function messageArtifacts(reply: Reply): ArtifactFence[] {
  if (!containsArtifactWord(reply.content)) return [];
  return messageFences(reply).flatMap((fence) => {
    const artifact = parseArtifactFenceInfo(fence.infoString);
    return artifact ? [{ ...fence, artifact }] : [];
  });
}

/** The latest version of an artifact before the given fence, which the artifact panel compares with. */
export function findPreviousArtifactContent(
  messages: readonly Pick<Message, 'id' | 'role' | 'content' | 'contentBlocks'>[],
  messageId: string,
  fenceIndex: number,
  artifactId: string | undefined,
): string | undefined {
  if (!artifactId) return undefined;
  const upToIt = messages.slice(0, messages.findIndex(({ id }) => id === messageId) + 1);
  return upToIt
    .filter((message) => message.role === 'assistant')
    .flatMap((message) =>
      messageArtifacts(message).filter((fence) => message.id !== messageId || fence.fenceIndex < fenceIndex),
    )
    .findLast((fence) => fence.artifact.id === artifactId)?.content;
}

/** The texts that are drawn one after the other. */
function replyTexts({ content, contentBlocks }: Reply): string[] {
  if (!contentBlocks?.length) return [content];
  return contentBlocks.flatMap((block) => (block.type === 'text' ? [block.text] : []));
}
