import type { ImageStyleTemplate } from './imageStyle';
import { imageTemplateLabelKey } from './imageTemplateLabelKey';
import { IMAGE_TEMPLATE_THUMBNAILS } from './imageTemplateThumbnails';

type LegacyImageTemplateSpec = Pick<ImageStyleTemplate, 'category' | 'objectPosition' | 'directive'> & {
  id: keyof typeof IMAGE_TEMPLATE_THUMBNAILS;
};

const SPECS: readonly LegacyImageTemplateSpec[] = [
  {
    id: 'museum_muse',
    category: 'illustration',
    objectPosition: '50% 31%',
    directive:
      'Recast the subject as a dignified oil portrait from an old picture gallery, with clear transparent glazes over a warm brown ground, a subdued palette of umber, ivory and deep green, soft light from a high window and a calm, self-assured mood that suits the sitter.',
  },
  {
    id: 'cozy_folk',
    category: 'illustration',
    objectPosition: '50% 49%',
    directive:
      'Paint the scene as friendly folk art in matte gouache, with simple, rounded shapes, little hand-painted patterns, a palette of brick red, mustard, cream and pine green, gentle evening light and the snug mood of a village in midwinter.',
  },
  {
    id: 'seaside_comic',
    category: 'illustration',
    objectPosition: '50% 50%',
    directive:
      'Draw the scene as a printed seaside comic with lively black ink contours, flat colour and visible halftone dots, in a palette of azure, sand, coral and navy, under bright midday sun and in the carefree mood of a long summer holiday.',
  },
  {
    id: 'pop_ink',
    category: 'graphic-design',
    objectPosition: '50% 27%',
    directive:
      'Render the subject as a bold screen print with thick ink outlines, hard-edged shadows and coarse dots, in a palette of two saturated colours with black and paper white, under direct flash light and in a self-assured, playful mood.',
  },
  {
    id: 'crayon_portrait',
    category: 'illustration',
    objectPosition: '50% 28%',
    directive:
      'Draw the subject as an expressive wax crayon portrait with broad layered strokes and open areas of rough white paper, in a palette of warm skin tones with cobalt and one bright accent, under soft daylight from the side and in an honest, affectionate mood.',
  },
  {
    id: 'storybook_supper',
    category: 'illustration',
    objectPosition: '50% 50%',
    directive:
      'Illustrate the scene as a shared supper from a picture book, in layered watercolour and coloured pencil with many small edible details, in a palette of honey, tomato, sage and dusky blue, under warm lamplight and in the welcoming mood of a lively evening among friends.',
  },
  {
    id: 'soft_crayon',
    category: 'illustration',
    objectPosition: '50% 30%',
    directive:
      'Draw the subject in soft chalky crayon with blurred edges, light hatching and plenty of untouched paper, in a palette of powder pink, oatmeal, faint blue and warm grey, under diffuse morning light and in a tender, unhurried mood.',
  },
  {
    id: 'cozy_oil',
    category: 'illustration',
    objectPosition: '50% 48%',
    directive:
      'Paint the scene as a little oil sketch with short buttery brush strokes and softened edges, in a palette of ochre, damson, olive and candle yellow, under the glow of a lamp or a fireplace and in the silent mood of a rainy afternoon indoors.',
  },
  {
    id: 'coastal_anime',
    category: 'illustration',
    objectPosition: '50% 52%',
    directive:
      'Paint the scene as a wide frame from a hand-drawn animated film by the sea, with clean outlines over a detailed gouache background, in a palette of bright blue, cloud white, fresh green and terracotta, under high summer sunlight and in the hopeful mood of the first day of a holiday.',
  },
  {
    id: 'riviera_postcard',
    category: 'photo-transformation',
    objectPosition: '50% 54%',
    directive:
      'Recast the photograph as a hand-tinted seaside postcard with precise detail under slightly misaligned inks, in a palette of turquoise, cream, coral and faded yellow, under strong clean sunlight and in the elegant, leisurely mood of an endless summer by the water.',
  },
  {
    id: 'whimsical_society',
    category: 'illustration',
    objectPosition: '50% 41%',
    directive:
      'Illustrate the subjects as guests of a whimsical society gathering, in fine ink lines with delicate watercolour washes and gently exaggerated costumes, in a palette of rose, mint, ivory and gold, under glittering chandelier light and in a playful mood that never mocks anyone.',
  },
  {
    id: 'classic_still_life',
    category: 'illustration',
    objectPosition: '50% 48%',
    directive:
      'Compose the subject as a classical still life in oil on a dark wooden table, with careful textures, some overlapping objects and one draped cloth, in a palette of deep brown, pewter, lemon and wine red, under a single window light from the left and in a tranquil, contemplative mood.',
  },
  {
    id: 'nostalgic_table',
    category: 'illustration',
    objectPosition: '50% 47%',
    directive:
      'Paint the scene as a remembered family table in opaque watercolour with rough edges and simple patterned cloth, in a palette of butter, tea brown, faded red and soft green, under low kitchen light and in a nostalgic but light-hearted mood.',
  },
  {
    id: 'nocturne_bar',
    category: 'illustration',
    objectPosition: '50% 48%',
    directive:
      'Paint the scene as a late-night bar in loose gouache with dark simplified shapes and a few precise highlights on glass and brass, in a palette of ink blue, bottle green, amber and muted red, under small pools of lamplight and in the subdued mood shortly before closing time.',
  },
  {
    id: 'bloom',
    category: 'photo-transformation',
    objectPosition: '50% 45%',
    directive:
      'Use a dreamy floral photographic style with soft focus, petal pink and fresh green tones, diffused backlight and a light, romantic mood of spring.',
  },
  {
    id: 'portrait',
    category: 'photo-transformation',
    objectPosition: '50% 20%',
    directive:
      'Create a polished studio portrait photograph with natural skin texture, a muted neutral palette, one large soft key light and a relaxed, approachable mood.',
  },
  {
    id: 'poster',
    category: 'graphic-design',
    objectPosition: '50% 56%',
    directive:
      'Compose a striking graphic poster with one dominant central shape, flat printed inks in three strong colours, hard directional light and an energetic mood.',
  },
  {
    id: 'product',
    category: 'graphic-design',
    objectPosition: '50% 48%',
    directive:
      'Create a clean product photograph on a seamless bright ground with precise reflections, restrained colours, gentle top light and a premium mood.',
  },
  {
    id: 'scene',
    category: 'illustration',
    objectPosition: '50% 50%',
    directive:
      'Illustrate a vivid storytelling scene in detailed digital paint with a harmonious natural palette, golden side light and an adventurous, inviting mood.',
  },
];

/** Styles that are no longer offered. Messages that were sent with them still show their name and image. */
export const LEGACY_IMAGE_TEMPLATES: readonly ImageStyleTemplate[] = SPECS.map(legacyImageTemplate);

function legacyImageTemplate(spec: LegacyImageTemplateSpec): ImageStyleTemplate {
  return {
    ...spec,
    labelKey: imageTemplateLabelKey(spec.id),
    imageUrl: IMAGE_TEMPLATE_THUMBNAILS[spec.id],
    aspectRatio: '4:5',
  };
}
