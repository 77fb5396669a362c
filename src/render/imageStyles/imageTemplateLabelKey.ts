import type { IMAGE_EFFECT_TEMPLATE_THUMBNAILS, IMAGE_TEMPLATE_THUMBNAILS } from './imageTemplateThumbnails';

export type ImageTemplateId = keyof typeof IMAGE_EFFECT_TEMPLATE_THUMBNAILS | keyof typeof IMAGE_TEMPLATE_THUMBNAILS;

export type ImageTemplateLabelKey = `image.create.template.${ImageTemplateId}`;

export function imageTemplateLabelKey(id: ImageTemplateId): ImageTemplateLabelKey {
  return `image.create.template.${id}`;
}
