import { attachmentKind } from '../../../common/attachmentKind';
import { forgetAttachedFile } from '../../foundation/attachments/attachedFiles';
import { createRandomId } from '../../foundation/ids';
import type { Attachment } from '../../foundation/records/attachment';
import { prepareAttachment } from './prepareAttachment';

/** A picked file on its way to becoming an attachment: prepared once it has a result, unless it has an error. */
export interface PendingAttachment {
  id: string;
  file: File;
  result: Attachment | null;
  /** A sentence for the user. */
  error: string | null;
  /** Images only. */
  previewUrl: string | null;
}

export function isPreparing({ result, error }: PendingAttachment): boolean {
  return !result && !error;
}

export function toPendingAttachment(file: File): PendingAttachment {
  const previewUrl = attachmentKind(file.type) === 'image' ? URL.createObjectURL(file) : null;
  return { id: createRandomId(), file, result: null, error: null, previewUrl };
}

export async function preparePending(
  { file }: PendingAttachment,
  options: { isKept: boolean },
): Promise<Pick<PendingAttachment, 'result' | 'error'>> {
  try {
    return { result: await prepareAttachment(file, options), error: null };
  } catch (error) {
    return { result: null, error: (error instanceof Error && error.message) || 'Upload failed' };
  }
}

export function releaseAttachment({ previewUrl, result }: Pick<PendingAttachment, 'previewUrl' | 'result'>): void {
  if (result) void forgetAttachedFile(result.id);
  for (const url of [previewUrl, result?.url]) if (url?.startsWith('blob:')) URL.revokeObjectURL(url);
}
