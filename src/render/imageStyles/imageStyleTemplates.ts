import type { LabelKey } from '../../i18n/translate';
import { buildImageStyleDirective } from './buildImageStyleDirective';
import type { ImageStyleCategory, ImageStyleTemplate } from './imageStyle';
import { IMAGE_STYLE_TEMPLATE_SPECS } from './imageStyleTemplateSpecs';
import { imageTemplateLabelKey } from './imageTemplateLabelKey';
import { IMAGE_EFFECT_TEMPLATE_THUMBNAILS } from './imageTemplateThumbnails';
import { LEGACY_IMAGE_TEMPLATES } from './legacyImageTemplates';

export const IMAGE_STYLE_TEMPLATES: readonly ImageStyleTemplate[] = IMAGE_STYLE_TEMPLATE_SPECS.map((spec) => ({
  id: spec.id,
  labelKey: imageTemplateLabelKey(spec.id),
  imageUrl: IMAGE_EFFECT_TEMPLATE_THUMBNAILS[spec.id],
  objectPosition: spec.objectPosition,
  category: spec.category,
  aspectRatio: spec.aspectRatio,
  directive: buildImageStyleDirective(spec),
}));

/** Offered without opening the gallery. */
export const FEATURED_IMAGE_STYLE_TEMPLATES: readonly ImageStyleTemplate[] = IMAGE_STYLE_TEMPLATES.slice(0, 14);

/** The filters of the gallery. The one with the id null shows every style. */
export const IMAGE_TEMPLATE_CATEGORIES: readonly { id: ImageStyleCategory | null; labelKey: LabelKey }[] = [
  { id: null, labelKey: 'image.create.category.all' },
  { id: 'photo-transformation', labelKey: 'image.create.category.photo_transformation' },
  { id: 'illustration', labelKey: 'image.create.category.illustration' },
  { id: 'graphic-design', labelKey: 'image.create.category.graphic_design' },
  { id: 'experimental', labelKey: 'image.create.category.experimental' },
];

/** Returns the style with this id, including those that are no longer offered. */
export function findImageStyleTemplate(id: string | null | undefined): ImageStyleTemplate | null {
  return [...IMAGE_STYLE_TEMPLATES, ...LEGACY_IMAGE_TEMPLATES].find((template) => template.id === id) ?? null;
}
