export type ImageStyleCategory = 'photo-transformation' | 'illustration' | 'graphic-design' | 'experimental';

export interface ImageStyleTemplate {
  /** Stored in sent messages, so it never changes. */
  id: string;
  labelKey: string;
  imageUrl: string;
  /** Where a card centres the picture when it crops it. */
  objectPosition: string;
  category: ImageStyleCategory;
  /** Width and height, such as "4:5". */
  aspectRatio: string;
  /** What the image model is told. */
  directive: string;
}

/** The style that the user chose, with its name in the interface language of that moment. */
export interface SelectedImageStyle extends Omit<ImageStyleTemplate, 'labelKey'> {
  label: string;
}

export const IMAGE_STYLE_TEMPLATES: readonly ImageStyleTemplate[] = [];
export const FEATURED_IMAGE_STYLE_TEMPLATES: readonly ImageStyleTemplate[] = IMAGE_STYLE_TEMPLATES.slice(0, 14);

export const IMAGE_TEMPLATE_CATEGORIES = [
  { id: null, labelKey: 'image.create.category.all' },
  { id: 'photo-transformation', labelKey: 'image.create.category.photo_transformation' },
  { id: 'illustration', labelKey: 'image.create.category.illustration' },
  { id: 'graphic-design', labelKey: 'image.create.category.graphic_design' },
  { id: 'experimental', labelKey: 'image.create.category.experimental' },
] as const satisfies readonly { id: ImageStyleCategory | null; labelKey: string }[];

export function findImageStyleTemplate(_id: string | null | undefined): ImageStyleTemplate | null {
  throw new Error('findImageStyleTemplate is not built yet');
}
