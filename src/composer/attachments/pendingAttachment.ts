import { forgetAttachedFile } from '../../foundation/attachments/attachedFiles';
import { createRandomId } from '../../foundation/ids';
import type { Attachment } from '../../foundation/records/attachment';
import { t } from '../../i18n/translate';
import { prepareAttachment } from './prepareAttachment';

/** A picked file that is being prepared as an attachment, until it has a result or an error. */
export interface PendingAttachment {
  id: string;
  file: File;
  result: Attachment | null;
  /** A message for the user. */
  error: string | null;
}

export function isPreparing({ result, error }: PendingAttachment): boolean {
  return !result && !error;
}

export function toPendingAttachment(file: File): PendingAttachment {
  return { id: createRandomId(), file, result: null, error: null };
}

export async function preparePending(
  { file }: PendingAttachment,
  options: { isKept: boolean },
): Promise<Pick<PendingAttachment, 'result' | 'error'>> {
  try {
    return { result: await prepareAttachment(file, options), error: null };
  } catch (error) {
    return { result: null, error: (error instanceof Error && error.message) || t('upload.error.failed') };
  }
}

export function releaseAttachment({ result }: Pick<PendingAttachment, 'result'>): void {
  if (!result) return;
  void forgetAttachedFile(result.id);
  if (result.url.startsWith('blob:')) URL.revokeObjectURL(result.url);
}
