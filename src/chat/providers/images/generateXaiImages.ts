/*
 * Sends a prompt to xAI's image endpoint and returns the images as data URLs. The presence of a
 * source image decides between editing and generating, and the reply is reduced to the entries
 * that hold base64 data.
 */
import { fieldsOf, listOf, textOf } from '../../../../common/jsonObject';
import type { GeneratedImage } from '../../../foundation/records/llmProvider';
import { NO_IMAGE_MESSAGE, postImageRequest, type ResolvedImageRequest } from './imageRequest';
import { nearestAspectRatio } from './nearestAspectRatio';

const ASPECT_RATIOS = [
  '1:1',
  '16:9',
  '9:16',
  '4:3',
  '3:4',
  '3:2',
  '2:3',
  '2:1',
  '1:2',
  '19.5:9',
  '9:19.5',
  '20:9',
  '9:20',
];

/** Generates images, or edits the first source image. The API accepts only one. */
export async function generateXaiImages(
  request: ResolvedImageRequest & { baseUrl: string },
): Promise<GeneratedImage[]> {
  const { baseUrl, apiKey, model, prompt, n = 1, size, sourceImageUrls = [], signal } = request;
  // Undefined for an empty list, which selects `generations` and leaves the `image` field out.
  const [sourceUrl] = sourceImageUrls;
  // Undefined when the size is missing or isn't like `1024x1280`; the field is then omitted.
  const aspectRatio = nearestAspectRatio(size, ASPECT_RATIOS);
  const reply = await postImageRequest({
    url: `${baseUrl}/images/${sourceUrl ? 'edits' : 'generations'}`,
    headers: { Authorization: `Bearer ${apiKey}` },
    body: {
      model,
      prompt,
      n,
      response_format: 'b64_json',
      ...(aspectRatio && { aspect_ratio: aspectRatio }),
      ...(sourceUrl && { image: { url: sourceUrl, type: 'image_url' } }),
    },
    apiKey,
    label: 'xAI image API error',
    signal,
  });

  // The type is fixed to JPEG, as none is read from the reply.
  const images = listOf(reply.data)
    .map((image) => textOf(fieldsOf(image).b64_json))
    .filter((base64) => base64 !== '')
    .map((base64) => ({ dataUrl: `data:image/jpeg;base64,${base64}`, mimeType: 'image/jpeg' }));
  if (images.length === 0) throw new Error(NO_IMAGE_MESSAGE);
  return images;
}
