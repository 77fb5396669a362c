/*
 * Builds one generateContent request from a prompt and its source images, and turns the reply into
 * data URLs. The sources are loaded first, as the request carries them inline as base64; then the
 * reply is searched for image parts. A reply without images ends in an error, whose text depends
 * on whether Google named a refusal reason.
 */
import { fieldsOf, listOf, textOf } from '../../../../common/jsonObject';
import { blobToDataUrl } from '../../../foundation/attachments/dataUrl';
import type { GeneratedImage } from '../../../foundation/records/llmProvider';
import { GEMINI_API_BASE_URL } from '../providerBaseUrls';
import { NO_IMAGE_MESSAGE, postImageRequest, type ResolvedImageRequest } from './imageRequest';
import { nearestAspectRatio } from './nearestAspectRatio';

const ASPECT_RATIOS = [
  '1:8',
  '1:4',
  '9:16',
  '2:3',
  '3:4',
  '4:5',
  '1:1',
  '5:4',
  '4:3',
  '3:2',
  '16:9',
  '21:9',
  '4:1',
  '8:1',
];

const REFUSAL_REASONS = ['SAFETY', 'IMAGE_SAFETY', 'PROHIBITED_CONTENT', 'BLOCKLIST', 'RECITATION', 'SPII'];

const DEFAULT_IMAGE_TYPE = 'image/png';

/** Generates images, or edits the source images, through Google's own protocol. */
export async function generateGeminiImages(request: ResolvedImageRequest): Promise<GeneratedImage[]> {
  const { apiKey, model, prompt, size, sourceImageUrls = [], signal } = request;
  // Promise.all keeps the sources in their given order, and one that fails to load rejects the
  // whole call before anything is posted.
  const sources = await Promise.all(sourceImageUrls.map((url) => loadImageAsBase64(url, signal)));
  const aspectRatio = nearestAspectRatio(size, ASPECT_RATIOS);
  const reply = await postImageRequest({
    url: `${GEMINI_API_BASE_URL}/models/${encodeURIComponent(model)}:generateContent`,
    headers: { 'x-goog-api-key': apiKey },
    body: {
      contents: [
        {
          role: 'user',
          parts: [
            { text: prompt },
            ...sources.map(({ mimeType, base64 }) => ({ inlineData: { mimeType, data: base64 } })),
          ],
        },
      ],
      generationConfig: {
        responseModalities: ['TEXT', 'IMAGE'],
        ...(aspectRatio && { imageConfig: { aspectRatio } }),
      },
    },
    apiKey,
    label: 'Gemini image API error',
    signal,
  });
  return readImages(reply);
}

function readImages(reply: Record<string, unknown>): GeneratedImage[] {
  // A blocked prompt is reported before the candidates are looked at, since its reason is stored
  // outside them.
  const blockReason = textOf(fieldsOf(reply.promptFeedback).blockReason);
  if (blockReason) throw new Error(refusal('The image request', blockReason));

  const candidates = listOf(reply.candidates).map(fieldsOf);
  // Candidates may mix text and image parts; the parts without inline data drop out at the filter.
  const images = candidates
    .flatMap((candidate) => listOf(fieldsOf(candidate.content).parts))
    .map((part) => fieldsOf(fieldsOf(part).inlineData))
    .filter(({ data }) => textOf(data) !== '')
    .map(({ data, mimeType }) => {
      const type = textOf(mimeType) || DEFAULT_IMAGE_TYPE;
      return { dataUrl: `data:${type};base64,${data}`, mimeType: type };
    });
  if (images.length > 0) return images;

  // Reached only without images, so a refusal reason beside a usable image is ignored. The last
  // candidate with a non-empty reason decides.
  const finishReason = candidates.map((candidate) => textOf(candidate.finishReason)).findLast(Boolean) ?? '';
  const isRefused = REFUSAL_REASONS.includes(finishReason.toUpperCase());
  throw new Error(isRefused ? refusal('The image', finishReason) : NO_IMAGE_MESSAGE);
}

function refusal(subject: string, reason: string): string {
  return `${subject} was declined by Google's safety system (${reason}). Please rephrase your prompt and try again.`;
}

async function loadImageAsBase64(url: string, signal?: AbortSignal): Promise<{ mimeType: string; base64: string }> {
  if (/^data:/i.test(url)) return splitDataUrl(url);
  const reply = await fetch(url, { signal });
  if (!reply.ok) throw new Error(`Could not load the source image (${reply.status}).`);
  const image = await reply.blob();
  // Only a failed conversion gets this message; an abort during the download passes through
  // unchanged.
  const dataUrl = await blobToDataUrl(image).catch(() => {
    throw new Error('Could not read the source image.');
  });
  return splitDataUrl(dataUrl);
}

function splitDataUrl(url: string): { mimeType: string; base64: string } {
  // For `data:image/webp;base64,QQ==` the comma is at index 22, so the type is cut from
  // `image/webp;base64` and the data is `QQ==`. Without a type, as in `data:;base64,QQ==`, PNG is
  // assumed.
  const comma = url.indexOf(',');
  const mimeType = url.slice('data:'.length, comma).split(';', 1)[0];
  return { mimeType: mimeType || DEFAULT_IMAGE_TYPE, base64: url.slice(comma + 1) };
}
