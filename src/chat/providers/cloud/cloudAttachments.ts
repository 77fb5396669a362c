/*
 * Turns attachments into the data URLs that a chat request carries, within limits per file, per
 * request and for PDFs. Attachment records first become sources, and then all sources are checked
 * by their declared sizes. After that they are loaded one after another and charged to a second
 * budget by their real sizes. A data URL is used from memory, while `blob:` and http(s) URLs are
 * fetched. One failure rejects the whole call, so there is never a partial list.
 */
import { attachmentKind } from '../../../../common/attachmentKind';
import { readParsed } from '../../../foundation/api/eventStream';
import {
  type AttachmentByteLimits,
  CLOUD_ATTACHMENT_MAX_COUNT,
  CLOUD_ATTACHMENT_MIME_MAX_BYTES,
  CLOUD_ATTACHMENT_NAME_MAX,
  CLOUD_REQUEST_ATTACHMENT_BUDGET,
  countUpTo,
  DEFAULT_ATTACHMENT_BUDGET,
  isPdfAttachment,
  normalizeMimeType,
  PDF_ATTACHMENT_MAX_BYTES,
  PDF_ATTACHMENTS_TOTAL_MAX_BYTES,
  parseContentLength,
  setDataUrlMediaType,
  throwIfAborted,
  utf8LengthUpTo,
  withDataUrlMediaType,
} from '../../../foundation/attachments/attachmentLimits';
import { blobToDataUrl } from '../../../foundation/attachments/dataUrl';
import type { Attachment } from '../../../foundation/records/attachment';
import type { CloudAttachmentSource } from '../../../foundation/records/llmProvider';
import { EMPTY_SOURCE_MESSAGE, EXCEEDS_LIMIT_MESSAGE, measureDataUrlPayload } from './measureDataUrlPayload';

/**
 * Lower per file than the default below, which applies when a caller passes no limits.
 */
export const CLOUD_ATTACHMENT_LIMITS = CLOUD_REQUEST_ATTACHMENT_BUDGET;
export const DEFAULT_ATTACHMENT_LIMITS = DEFAULT_ATTACHMENT_BUDGET;

/** One attachment as it is sent in a request. */
export interface CloudAttachmentPayload {
  id?: string;
  type: 'image' | 'file';
  name: string;
  mime_type: string;
  /**
   * Fetched content is labelled with the normalized type of the source. A source that was already
   * a data URL keeps its own label, unless it is a PDF.
   */
  data_url: string;
}

interface MaterializeOptions {
  signal?: AbortSignal;
  /** Called before and after every wait. Can throw to stop the work. */
  checkpoint?: () => void;
  limits?: AttachmentByteLimits;
}

export function toCloudAttachmentSources(attachments: readonly Attachment[]): CloudAttachmentSource[] {
  return attachments.map(({ id, fileName, mimeType, sizeBytes, url }) => {
    // Judged by type and file name together, so a PDF with an empty MIME type still gets
    // `application/pdf` below.
    const kind = attachmentKind(mimeType, fileName);
    return {
      id,
      type: kind === 'image' ? 'image' : 'file',
      name: fileName,
      mimeType: kind === 'pdf' ? 'application/pdf' : normalizeMimeType(mimeType),
      sizeBytes,
      sourceUrl: url,
    };
  });
}

/** Converts attachments to data URLs. Checks all of them against the limits before reading any. */
export async function materializeCloudAttachments(
  sources: readonly CloudAttachmentSource[],
  { signal, checkpoint = () => {}, limits = DEFAULT_ATTACHMENT_LIMITS }: MaterializeOptions = {},
): Promise<CloudAttachmentPayload[]> {
  // Throws if the signal is aborted or the caller's checkpoint objects. It runs again after each
  // wait, since either can change in the meantime.
  const assertWanted = () => {
    throwIfAborted(signal);
    checkpoint();
  };
  assertWanted();
  validateCloudAttachments(sources, limits);

  // A fresh budget, because validation has spent its own on declared sizes, which can be lower
  // than the real ones.
  const budget = createByteBudget(limits);
  const payloads: CloudAttachmentPayload[] = [];
  // Loading in sequence makes the remaining budget known before the next file starts.
  for (const source of sources) {
    // With 10 bytes per file and 15 in total, a first file of 8 leaves 7, so the second may have 7
    // and not 10.
    const limitBytes = Math.min(limits.perFileBytes, budget.remainingBytes());
    const { dataUrl, sizeBytes } = await materializeCloudAttachmentSource(source, limitBytes, assertWanted, signal);
    assertWanted();
    budget.spend(source, sizeBytes);
    payloads.push({
      id: source.id,
      type: source.type,
      name: source.name,
      mime_type: normalizeMimeType(source.mimeType),
      data_url: dataUrl,
    });
  }
  return payloads;
}

function validateCloudAttachments(sources: readonly CloudAttachmentSource[], limits: AttachmentByteLimits): void {
  if (sources.length > CLOUD_ATTACHMENT_MAX_COUNT) {
    throw new Error(`Cloud Chat supports at most ${CLOUD_ATTACHMENT_MAX_COUNT} attachments`);
  }
  const budget = createByteBudget(limits);
  for (const source of sources) {
    const { type, name, mimeType, sizeBytes, sourceUrl } = source;
    if (type !== 'image' && type !== 'file') throw new Error('Cloud attachment type must be image or file');
    // Counting to one past the limit is enough to know that the name is too long.
    if (countUpTo(name, CLOUD_ATTACHMENT_NAME_MAX + 1) > CLOUD_ATTACHMENT_NAME_MAX) {
      throw new Error('Cloud attachment name is too long');
    }
    if (utf8LengthUpTo(mimeType, CLOUD_ATTACHMENT_MIME_MAX_BYTES + 1) > CLOUD_ATTACHMENT_MIME_MAX_BYTES) {
      throw new Error('Cloud attachment MIME type is too long');
    }
    // Also rejects `NaN`, fractions and infinity, which would spoil the sums of the budget. An
    // empty file fails here too.
    if (!Number.isSafeInteger(sizeBytes) || sizeBytes <= 0) {
      throw new Error('Cloud attachment source size must be a positive integer');
    }
    const isDataUrl = /^data:/i.test(sourceUrl);
    // Any other scheme, such as `file:`, is refused before it could reach `fetch`.
    if (!isDataUrl && !/^(blob:|https?:\/\/)/i.test(sourceUrl)) {
      throw new Error(`Unsupported cloud attachment source for ${name}`);
    }
    // The content of a data URL is at hand, so its real size counts already. For other URLs, the
    // declared size has to do until they are read.
    budget.spend(source, isDataUrl ? measureDataUrlPayload(sourceUrl, limits.perFileBytes) : sizeBytes);
  }
}

/** Adds up the bytes of a request's attachments, and throws at the first one over a limit. */
function createByteBudget({ perFileBytes, totalBytes }: AttachmentByteLimits) {
  let spentBytes = 0;
  let spentPdfBytes = 0;
  return {
    remainingBytes: () => totalBytes - spentBytes,

    spend(source: CloudAttachmentSource, measuredBytes: number): void {
      // A declared size that is too low can't gain room: declared 3 and measured 4 counts as 4.
      const bytes = Math.max(source.sizeBytes, measuredBytes);
      if (isPdfAttachment(source, source.mimeType)) {
        spentPdfBytes += bytes;
        // A PDF of exactly this size is refused, whereas the other limits allow equality.
        if (bytes >= PDF_ATTACHMENT_MAX_BYTES) throw new Error('PDF attachments must be smaller than 50 MB');
        if (spentPdfBytes > PDF_ATTACHMENTS_TOTAL_MAX_BYTES) {
          throw new Error('PDF attachments exceed the 50 MB combined file limit');
        }
      }
      if (bytes > perFileBytes) throw new Error('Cloud attachment source exceeds the per-file byte limit');
      spentBytes += bytes;
      if (spentBytes > totalBytes) throw new Error('Cloud attachments exceed the total request byte limit');
    },
  };
}

interface LoadedSource {
  dataUrl: string;
  /**
   * The size of the decoded content, not the length of `dataUrl`, which is longer in base64.
   */
  sizeBytes: number;
}

async function materializeCloudAttachmentSource(
  source: CloudAttachmentSource,
  limitBytes: number,
  assertWanted: () => void,
  signal?: AbortSignal,
): Promise<LoadedSource> {
  const { name, mimeType, sourceUrl } = source;
  // Earlier files can use up the total exactly if they were larger than declared. Nothing is left
  // for this one then, so it isn't fetched.
  if (limitBytes <= 0) throw new Error(EXCEEDS_LIMIT_MESSAGE);
  if (/^data:/i.test(sourceUrl)) {
    const isPdf = isPdfAttachment(source, mimeType);
    return {
      dataUrl: isPdf ? withDataUrlMediaType(sourceUrl, 'application/pdf') : sourceUrl,
      sizeBytes: measureDataUrlPayload(sourceUrl, limitBytes),
    };
  }

  const reply = await fetch(sourceUrl, { signal });
  // A missing length counts as 0 and passes. The real size is checked while or after the body is
  // read.
  const isTooLarge = (parseContentLength(reply.headers.get('content-length')) ?? 0) > limitBytes;
  if (!reply.ok || isTooLarge) {
    // Ends a download that nobody will read. An error from cancelling is ignored so that it
    // doesn't hide the one thrown below.
    reply.body?.cancel().catch(() => {});
    throw new Error(isTooLarge ? EXCEEDS_LIMIT_MESSAGE : `Unable to read cloud attachment source for ${name}`);
  }
  assertWanted();
  // A `blob:` URL is already available, and reading it in chunks would block the page.
  const content = /^blob:/i.test(sourceUrl) ? await reply.blob() : await readBodyWithLimit(reply, limitBytes, signal);
  assertWanted();
  if (content.size === 0) throw new Error(EMPTY_SOURCE_MESSAGE);
  // The first size check on the real content of a `blob:` URL, which isn't counted in chunks.
  if (content.size > limitBytes) throw new Error(EXCEEDS_LIMIT_MESSAGE);
  const dataUrl = setDataUrlMediaType(await blobToDataUrl(content), normalizeMimeType(mimeType));
  return { dataUrl, sizeBytes: content.size };
}

/** Throws at the first chunk over the limit, so that a server can't fill the memory. */
async function readBodyWithLimit(reply: Response, limitBytes: number, signal?: AbortSignal): Promise<Blob> {
  const chunks: BlobPart[] = [];
  let size = 0;
  // A reply without a body gives an empty blob, which the caller rejects as an empty source.
  const body = reply.body ? readParsed(reply.body, (chunk) => (chunk ? [chunk] : []), signal) : [];
  for await (const chunk of body) {
    size += chunk.length;
    // Checked before the chunk is kept, so the stored chunks never exceed the limit.
    if (size > limitBytes) throw new Error(EXCEEDS_LIMIT_MESSAGE);
    chunks.push(chunk as BlobPart);
  }
  return new Blob(chunks);
}
