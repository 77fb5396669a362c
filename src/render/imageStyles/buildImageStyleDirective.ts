/*
 * Turns the data of one style into the full English prompt for the image model. The text that all
 * styles share stands here, while the spec supplies the policy key, the treatment, the aspect
 * ratio and the end of the avoid list. The policy key selects a clause from the table, and that
 * clause is placed in the paragraph about reference images. The function only joins strings, so
 * equal specs give equal prompts.
 */
import type { ImageStyleReferencePolicy, ImageStyleTemplateSpec } from './imageStyleTemplateSpecs';

/**
 * Each value continues the sentence "treat it as the authority on content and …" and is followed
 * by a full stop from the template. It therefore has to start with a lower-case verb and end
 * without punctuation. The `Record` type makes a new policy without a clause a compile error.
 */
const REFERENCE_POLICY_TEXTS: Readonly<Record<ImageStyleReferencePolicy, string>> = {
  person:
    "preserve the person's identity, apparent age, face, skin tone, hair, body proportions, expression, pose, clothing, accessories and the number of subjects",
  'person-and-scene':
    "preserve each person's identity, apparent age, clothing and pose, the viewpoint, architecture, light direction, important objects and depth order of the scene",
  scene:
    'preserve the viewpoint, composition, horizon, architecture, important objects, number of subjects, spatial relations, light direction and the recognisable place',
  landscape:
    'preserve the silhouette of the terrain or skyline, the horizon, viewpoint, depth order, season, weather and geography of the place that it shows',
  subject:
    "preserve the main subject's shape, materials, surface markings, proportions, pose, important details and its relation to the surroundings",
  pet: "preserve the animal's species, face shape, coat colours, markings, eye colour, natural proportions, pose, expression and the number of animals",
};

/**
 * Builds the prompt for a style: first what has priority, then what a reference image decides, then the style itself.
 */
export function buildImageStyleDirective(
  spec: Pick<ImageStyleTemplateSpec, 'referencePolicy' | 'treatment' | 'aspectRatio' | 'avoid'>,
): string {
  // The outer join puts a blank line between five paragraphs, while the inner join keeps the four
  // reference sentences in one paragraph. Both reference cases are always in the text, because the
  // function isn't told whether an image is attached; the model picks the one that applies.
  // `treatment` is a paragraph of its own and needs its own full stop, whereas `avoid` ends a
  // sentence that gets its stop here. For the policy 'pet' and the ratio '4:5', paragraph two asks
  // to preserve the animal's species and paragraph four starts with "Prefer a 4:5 composition".
  return [
    "Apply the effect to the subject and the details of the user's request; the user's explicit content and exact short copy outrank every template default.",
    [
      `When a reference image is attached, treat it as the authority on content and ${REFERENCE_POLICY_TEXTS[spec.referencePolicy]}.`,
      'Change only what the user asks for and what the effect requires.',
      "Without one, derive the whole subject and scene from the user's description and invent coherent new details where needed.",
      'This catalogue preview serves the interface only: never copy its specimen subject, wording, palette or layout.',
    ].join(' '),
    spec.treatment,
    `Prefer a ${spec.aspectRatio} composition unless the user asks for another format. Keep the main idea readable at thumbnail size.`,
    `Avoid living artists' signatures, others' characters, unrequested identity changes, deformed anatomy, fake brands, logos, watermarks, interface chrome and illegible filler text, ${spec.avoid}.`,
  ].join('\n\n');
}
