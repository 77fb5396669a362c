/*
 * Covers what is decided without any download: the measured size of a data URL, the checks that
 * run before reading, and the path of a PDF from attachment record to payload. Sources that must
 * be rejected have a URL that can't be read, so an attempt to fetch one would fail with a
 * different message than expected.
 */
import { describe, expect, test } from 'vitest';
import type { CloudAttachmentSource } from '../../../foundation/records/llmProvider';
import { CLOUD_ATTACHMENT_LIMITS, materializeCloudAttachments, toCloudAttachmentSources } from './cloudAttachments';
import { measureDataUrlPayload } from './measureDataUrlPayload';

describe('the size of the content of a data URL', () => {
  // A number is the decoded size, a string a part of the error. In the third row, `a` and `%20`
  // count one byte each, `%C3%A9` two and the literal `é` two, which makes 6. `QR==` has the right
  // length, but the unused bits of its `R` aren't zero. The two last rows hold 9 bytes, one over
  // the limit of 8.
  test.each([
    ['data:;base64,QQ==', 1],
    ['DATA:text/plain; Base64,QUJD', 3],
    ['data:,a%20%C3%A9é', 6],
    ['data:;base64,QR==', 'base64 payload is malformed'],
    ['data:;base64,QQ=', 'base64 payload is malformed'],
    ['data:;base64,Q-==', 'base64 payload is malformed'],
    ['data:,50%2', 'percent encoding is malformed'],
    ['data:;base64,', 'source is empty'],
    ['data:text/plain', 'not a valid data URL'],
    [`data:${'x'.repeat(1025)},a`, 'metadata is too long'],
    ['data:;base64,QUJDQUJDQUJD', 'exceeds the request byte limit'],
    ['data:,123456789', 'exceeds the request byte limit'],
  ])('%s: %s', (url, expected) => {
    if (typeof expected === 'number') expect(measureDataUrlPayload(url, 8)).toBe(expected);
    else expect(() => measureDataUrlPayload(url, 8)).toThrow(expected);
  });
});

describe('attachments are rejected before any is read', () => {
  // Passes every check unless `changes` breaks one.
  const file = (changes: Partial<CloudAttachmentSource>): CloudAttachmentSource => ({
    type: 'file',
    name: 'a.txt',
    mimeType: 'text/plain',
    sizeBytes: 1,
    sourceUrl: 'blob:never-read',
    ...changes,
  });
  // Without a MIME type, only the extension shows that this is a PDF, here in capitals.
  const pdf = (sizeBytes: number) => file({ name: 'a.PDF', mimeType: '', sizeBytes });
  // `é` repeated 51 times is 102 bytes, so the MIME type is measured in bytes, not characters. The
  // same pair of 30,000,000-byte files gives two different messages, because the PDF limits are
  // checked before the general ones.
  test.each([
    ['at most 10 attachments', Array.from({ length: 11 }, () => file({}))],
    ['name is too long', [file({ name: '🙂'.repeat(256) })]],
    ['MIME type is too long', [file({ mimeType: 'é'.repeat(51) })]],
    ['must be a positive integer', [file({ sizeBytes: 0 })]],
    ['Unsupported cloud attachment source for a.txt', [file({ sourceUrl: 'javascript:alert(1)' })]],
    ['must be smaller than 50 MB', [pdf(50_000_000)]],
    ['50 MB combined file limit', [pdf(30_000_000), pdf(30_000_000)]],
    ['per-file byte limit', [file({ sizeBytes: 52_428_801 })]],
    ['total request byte limit', [file({ sizeBytes: 30_000_000 }), file({ sizeBytes: 30_000_000 })]],
  ])('%s', async (message, sources) => {
    await expect(materializeCloudAttachments(sources)).rejects.toThrow(message);
  });

  test('by the lower limits of the cloud', async () => {
    // Under the default limits, one PDF of this size gets past the per-file check.
    const work = materializeCloudAttachments([pdf(30_000_000)], { limits: CLOUD_ATTACHMENT_LIMITS });
    await expect(work).rejects.toThrow('per-file byte limit');
  });
});

test('a PDF without a MIME type is sent as a PDF', async () => {
  const attachment = { id: '1', fileName: 'Report.pdf', sizeBytes: 3, thumbnailBase64: null };
  const sources = toCloudAttachmentSources([{ ...attachment, mimeType: '', url: 'data:;base64,QUJD' }]);
  // The type is filled in twice: in `mime_type`, and in the data URL, which had none.
  const sent = { mime_type: 'application/pdf', data_url: 'data:application/pdf;base64,QUJD' };
  expect(await materializeCloudAttachments(sources)).toEqual([{ id: '1', type: 'file', name: 'Report.pdf', ...sent }]);
});
