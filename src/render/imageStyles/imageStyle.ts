import type { ImageTemplateId, ImageTemplateLabelKey } from './imageTemplateLabelKey';

export type ImageStyleCategory = 'photo-transformation' | 'illustration' | 'graphic-design' | 'experimental';

export interface ImageStyleTemplate {
  /** Stored in sent messages, so it never changes. */
  id: ImageTemplateId;
  labelKey: ImageTemplateLabelKey;
  imageUrl: string;
  /** The CSS `object-position` of the image in a card, which crops it. */
  objectPosition: string;
  category: ImageStyleCategory;
  /** Width and height, such as "4:5". */
  aspectRatio: string;
  /** The prompt for the image model. */
  directive: string;
}

/** The style that the user chose, with its name in the language that the interface had at that moment. */
export interface SelectedImageStyle extends Omit<ImageStyleTemplate, 'labelKey'> {
  label: string;
}
