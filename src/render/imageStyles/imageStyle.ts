import type { ImageTemplateId, ImageTemplateLabelKey } from './imageTemplateLabelKey';

export type ImageStyleCategory = 'photo-transformation' | 'illustration' | 'graphic-design' | 'experimental';

export interface ImageStyleTemplate {
  /** Stored in sent messages, so it never changes. */
  id: ImageTemplateId;
  labelKey: ImageTemplateLabelKey;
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
