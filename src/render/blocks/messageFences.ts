import type { Message } from '../../foundation/records/message';
import { type ArtifactFence, containsArtifactWord, parseArtifactFenceInfo } from '../markdown/syntax/artifactFences';
import { type FenceOccurrence, parseCodeFences } from '../markdown/syntax/codeFences';

type Reply = Pick<Message, 'content' | 'contentBlocks'>;

/**
 * Returns the code fences of a reply, with the same indexes as its cards and code blocks. Each text block is parsed
 * separately: a fence that was interrupted by a search or a tool call ends there, and doesn't include the text after
 * it.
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

/** Returns the latest version of an artifact before the given fence, for the comparison in the artifact panel. */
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

/** Returns the texts of a reply that are rendered one after the other. */
function replyTexts({ content, contentBlocks }: Reply): string[] {
  if (!contentBlocks?.length) return [content];
  return contentBlocks.flatMap((block) => (block.type === 'text' ? [block.text] : []));
}
