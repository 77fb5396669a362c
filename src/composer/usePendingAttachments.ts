import { useEffect, useRef, useState } from 'react';
import { createRandomId } from '../foundation/ids';
import type { Attachment } from '../foundation/records/attachment';
import { isImageMimeType } from '../render/message/isImageMimeType';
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

/** The files that will travel with the next message. */
export function usePendingAttachments() {
  const [attachments, setAttachments] = useState<readonly PendingAttachment[]>([]);
  const latest = useRef(attachments);

  function update(next: readonly PendingAttachment[]) {
    latest.current = next;
    setAttachments(next);
  }

  // What was not sent goes away with the composer.
  useEffect(
    () => () => {
      latest.current.forEach(release);
      latest.current = [];
    },
    [],
  );

  return {
    attachments,

    /** Shows the files at once and prepares them one after another. */
    async add(files: readonly File[]): Promise<void> {
      const added = files.map(toPending);
      update([...latest.current, ...added]);
      for (const { id, file } of added) {
        const outcome = await prepare(file);
        // The user may have removed it meanwhile.
        if (!latest.current.some((item) => item.id === id)) releaseUrl(outcome.result?.url);
        else update(latest.current.map((item) => (item.id === id ? { ...item, ...outcome } : item)));
      }
    },

    /** Removes the attachments that the test does not keep. */
    keep(isKept: (attachment: PendingAttachment) => boolean): void {
      latest.current.filter((item) => !isKept(item)).forEach(release);
      update(latest.current.filter(isKept));
    },

    /** Empties the list after a send: what was prepared belongs to the message now. */
    handOver(): void {
      for (const { previewUrl } of latest.current) releaseUrl(previewUrl);
      update([]);
    },
  };
}

function toPending(file: File): PendingAttachment {
  const previewUrl = isImageMimeType(file.type) ? URL.createObjectURL(file) : null;
  return { id: createRandomId(), file, result: null, error: null, previewUrl };
}

async function prepare(file: File): Promise<Pick<PendingAttachment, 'result' | 'error'>> {
  try {
    return { result: await prepareAttachment(file), error: null };
  } catch (error) {
    return { result: null, error: (error instanceof Error && error.message) || 'Upload failed' };
  }
}

function release({ previewUrl, result }: PendingAttachment): void {
  releaseUrl(previewUrl);
  releaseUrl(result?.url);
}

function releaseUrl(url: string | null | undefined): void {
  if (url?.startsWith('blob:')) URL.revokeObjectURL(url);
}
