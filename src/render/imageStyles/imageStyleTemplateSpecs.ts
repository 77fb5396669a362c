/*
 * Holds the image styles as plain data: for each one, the words that steer the image model and the
 * values that sort and crop its preview. `buildImageStyleDirective` reads four of the fields and
 * sets them into its fixed sentences, so the texts here are parts of a larger prompt and have to
 * fit the wording around them. The other fields never reach that prompt. Both imports are types
 * only and vanish when compiled, so loading the list doesn't load the thumbnails. The list is
 * read-only to TypeScript, and its order is part of what the tests check.
 */
import type { ImageStyleCategory } from './imageStyle';
import type { IMAGE_EFFECT_TEMPLATE_THUMBNAILS } from './imageTemplateThumbnails';

/** What the result has to keep of a reference image. */
export type ImageStyleReferencePolicy = 'person' | 'person-and-scene' | 'scene' | 'landscape' | 'subject' | 'pet';

/**
 * One style before its prompt is built. The type of `id` ties every spec to a key of the thumbnail
 * table, so a spec without a thumbnail doesn't compile. The reverse isn't checked by this type: a
 * thumbnail without a spec passes, and so do two specs with the same id. `referencePolicy`,
 * `treatment`, `aspectRatio` and `avoid` make up the prompt, and changing one of them changes what
 * the model is asked to do. `category` and `objectPosition` can be changed without touching the
 * prompt.
 */
export interface ImageStyleTemplateSpec {
  /** Stored in sent messages, so it never changes. */
  id: keyof typeof IMAGE_EFFECT_TEMPLATE_THUMBNAILS;
  /**
   * Chosen for each style by hand and not derivable from the id or the policy. For example,
   * 'hand_built_clay_world' is an illustration while 'clay_stop_motion_character' is a photo
   * transformation, though both are made of clay. Styles that share the policy 'person' are
   * likewise spread over photo transformations, illustrations and graphic designs. The builder
   * doesn't accept this field, so moving a style to another category leaves its prompt as it was.
   */
  category: ImageStyleCategory;
  /**
   * Width comes first, so '4:5' is upright and '4:3' is wide. The type is a plain string, which
   * means that a typo compiles and goes straight into the sentence "Prefer a 4:5 composition
   * unless the user asks for another format". In the prompt it is a preference, not a setting that
   * fixes the size. It has to agree with the treatment, which sometimes names the shape itself:
   * 'motion_echo_look_back' and 'rainy_night_car_snapshot' speak of a square and use '1:1', and
   * 'travel_archive_editorial' describes a tall page and uses '2:3'. Change the two together.
   */
  aspectRatio: string;
  /**
   * Horizontal position first, then vertical. All entries keep 50% across and differ only in
   * height, from 34% to 54%. The percentage says how the part that doesn't fit is divided: if a
   * scaled image is 100 pixels too tall for its card, '50% 34%' cuts 34 pixels from the top and 66
   * from the bottom. Smaller values thus save more of the upper part, and the styles with the
   * policy 'person' stay between 36% and 38%. The value belongs to one particular image, so check
   * it again whenever that thumbnail is replaced. It has no effect along a side where nothing
   * overflows.
   */
  objectPosition: string;
  /**
   * Selects the clause that tells the model what to keep of an attached image, so it has to suit
   * what the treatment does with it. 'person' keeps face, pose and clothing but says nothing of
   * the surroundings, which leaves 'rural_golden_hour_editorial' free to put fields behind the
   * subject. 'person-and-scene' also holds on to viewpoint, architecture and light direction.
   * 'pet' asks for species, coat colours and markings, which the plush and stained glass styles
   * carry over into another material. The clause is in the prompt even when no image is attached,
   * where the builder's own wording makes it conditional.
   */
  referencePolicy: ImageStyleReferencePolicy;
  /** The art direction: medium, composition, light and texture. */
  treatment: string;
  /** The end of the sentence that lists what to avoid. */
  avoid: string;
}

/**
 * The order matters: the tests expect 'neon_rain_cinema' at index 24 of the finished templates,
 * which is also its index here, counted from zero. Write `treatment` as full sentences in a single
 * paragraph, since a blank line inside it would break the count of five paragraphs that the tests
 * make. Write `avoid` as a list that starts in lower case, has "and" before its last item and no
 * full stop. Keep new texts about as long as their neighbours, because the tests also limit the
 * length of a finished prompt. Words for a title or caption come from the request, never from an
 * entry.
 */
export const IMAGE_STYLE_TEMPLATE_SPECS: readonly ImageStyleTemplateSpec[] = [
  {
    id: 'torn_landmark_field_guide',
    category: 'graphic-design',
    aspectRatio: '3:4',
    objectPosition: '50% 50%',
    referencePolicy: 'scene',
    treatment:
      "Build a page from a traveller's field guide around the landmark, as a cut-out photograph with torn white paper edges on warm uncoated stock. Surround it with two or three small pencil studies of its details, thin leader lines and short handwritten notes drawn only from the request. Light everything evenly from the upper left, with soft shadows under each scrap, visible paper fibres, faint fold marks and generous empty margins.",
    avoid:
      'invented historical facts, crowded sticker sheets, perfectly straight paper edges, heavy sepia filters, and decorative maps of unrelated places',
  },
  {
    id: 'vintage_woodblock_landscape',
    category: 'illustration',
    aspectRatio: '4:3',
    objectPosition: '50% 50%',
    referencePolicy: 'landscape',
    treatment:
      'Carve the view as a multi-block woodcut print with firm key lines, flat overlapping shapes and a restrained palette of five or six mineral inks. Stack the land in clear bands from a dark foreground to a pale distance and lead the eye along one quiet diagonal. Let the sky fade by hand-wiped gradation, keep the wood grain visible in the large areas, and leave slight misregistration and a soft deckled border of bare paper.',
    avoid:
      'photographic texture, airbrushed gradients, invented seals or calligraphy, neon colours, and figures in period costume that nobody asked for',
  },
  {
    id: 'zero_gravity_home_chaos',
    category: 'experimental',
    aspectRatio: '4:5',
    objectPosition: '50% 42%',
    referencePolicy: 'person-and-scene',
    treatment:
      'Photograph an ordinary room at the moment when gravity stops, with a clearly adult subject floating calmly among drifting cushions, cups, books and ribbons of liquid. Use a wide lens from chest height, keep the subject as the largest still shape and arrange the objects in a loose spiral around it. Light the room with plain window daylight, and give every object believable weight, contact shadows and crisp, frozen detail.',
    avoid:
      'visible wires or harnesses, spacesuits, injured or frightened people, broken glass near skin, duplicated limbs, and objects that merge into each other',
  },
  {
    id: 'travel_archive_editorial',
    category: 'graphic-design',
    aspectRatio: '2:3',
    objectPosition: '50% 48%',
    referencePolicy: 'person-and-scene',
    treatment:
      'Lay out a tall magazine page that reads like a find from a travel archive: one dominant documentary photograph, a narrow strip of two supporting frames and a calm column of white space. Set at most one short headline and one caption, in a plain serif, and only with words from the request. Print it in slightly faded colour with gentle film grain, soft late-afternoon light and the faint sheen of old coated paper.',
    avoid:
      'fake magazine titles, dense filler paragraphs, barcodes, tourist clichés, oversaturated skies, and collage pieces that cover a face',
  },
  {
    id: 'billboard_reality_break',
    category: 'graphic-design',
    aspectRatio: '3:4',
    objectPosition: '50% 50%',
    referencePolicy: 'subject',
    treatment:
      'Show a large street billboard whose printed subject breaks out of its frame into the real street, with a precise edge where flat ink turns into solid matter. Shoot from the pavement with a slight upward angle, so that the frame, the breakout and one passer-by give the scale. Match the daylight, the shadows and the reflections on both sides of the edge, and contrast the dotted print of the poster with the crisp surface of the real object.',
    avoid:
      'existing advertising campaigns, readable shop signs, a second billboard, floating parts without support, and a breakout that hides the subject',
  },
  {
    id: 'quiet_metaphor_poster',
    category: 'graphic-design',
    aspectRatio: '3:4',
    objectPosition: '50% 50%',
    referencePolicy: 'subject',
    treatment:
      'Reduce the request to one visual metaphor and draw it as a single object that can be read in two ways, placed slightly above the centre of a wide empty field. Use flat shapes, two muted colours and one accent, with edges as clean as cut paper. Add words only when the request supplies them, small and low on the page. Keep the light implied by one soft shadow, and give the ground the fine tooth of matte poster stock.',
    avoid:
      'several competing symbols, literal illustrations of every word, drop-shadowed lettering, stock icons, and busy patterned backgrounds',
  },
  {
    id: 'rural_golden_hour_editorial',
    category: 'photo-transformation',
    aspectRatio: '4:5',
    objectPosition: '50% 38%',
    referencePolicy: 'person',
    treatment:
      'Make an editorial portrait of a clearly adult subject outdoors in the last warm light of a country evening, with fields, a fence or a barn wall reduced to soft shapes behind. Frame from the knees up at eye level with a short telephoto lens, and leave open space on the side to which the subject looks. Let low sunlight rim the hair and shoulders, fill the face gently from the sky, and keep natural skin, woven cloth and fine film grain.',
    avoid:
      'plastic skin, orange colour casts, costume-party farm props, lens flare across the face, and poses copied from fashion campaigns',
  },
  {
    id: 'vintage_city_travel_poster',
    category: 'graphic-design',
    aspectRatio: '4:5',
    objectPosition: '50% 50%',
    referencePolicy: 'scene',
    treatment:
      'Design a mid-century travel poster of the city with simplified architecture, bold light and shade planes and a palette of six flat inks. Place the most recognisable building off centre, let a street, river or railway lead towards it, and keep a calm band for a short place name if the request gives one. Suggest strong morning sun through long geometric shadows, and finish with dry-brush edges and the slight grain of a lithograph.',
    avoid:
      'landmarks from other cities, invented slogans, transport company marks, photographic windows, and vehicles from the wrong period',
  },
  {
    id: 'sunlit_surf_snapshot',
    category: 'photo-transformation',
    aspectRatio: '3:4',
    objectPosition: '50% 34%',
    referencePolicy: 'person-and-scene',
    treatment:
      'Take a candid holiday snapshot of a clearly adult subject at the edge of the surf, dressed for the beach as the reference or the request says. Frame loosely from a low standing height, with the horizon a little tilted, spray in the foreground and the subject caught in motion. Use hard midday sun, bright reflections from the wet sand and deep clean shadows, with the warm colour and visible grain of a compact film camera.',
    avoid:
      'sexualised poses, professional studio lighting, glassy retouched skin, dangerous waves, crowds that distract, and date stamps',
  },
  {
    id: 'cinematic_shadow_walk',
    category: 'photo-transformation',
    aspectRatio: '4:3',
    objectPosition: '50% 43%',
    referencePolicy: 'person-and-scene',
    treatment:
      'Stage a still from an unhurried film in which a clearly adult subject walks through long architectural shadows. Set the figure small but sharp on one third of the frame, and let bars of light and dark lead across walls and ground towards it. Use a single low sun from the side, deep but readable blacks and a palette of stone, teal and faded gold, with gentle halation and the soft texture of motion-picture film.',
    avoid:
      'letterbox bars, subtitles, weapons, a menacing second figure, crushed blacks without detail, and shadows that contradict the sun',
  },
  {
    id: 'rain_washed_city_cover',
    category: 'graphic-design',
    aspectRatio: '4:5',
    objectPosition: '50% 50%',
    referencePolicy: 'scene',
    treatment:
      'Compose the cover of a quiet literary journal from a city street just after rain, seen from a first-floor window. Let wet asphalt fill the lower half as one mirror of signs and sky, keep the upper third plain for a title that the request may give, and place one umbrella or bicycle as the accent. Use cool overcast light with a few warm windows, and render it as gouache over fine ink lines with pooled, granulating washes.',
    avoid:
      'invented mastheads, issue numbers, readable street signs, heavy neon, lightning, and reflections that do not match the street above',
  },
  {
    id: 'coastal_field_notes',
    category: 'graphic-design',
    aspectRatio: '3:4',
    objectPosition: '50% 50%',
    referencePolicy: 'person-and-scene',
    treatment:
      "Open a naturalist's notebook on a day at the coast: one loose watercolour of the scene across the upper page, and below it three small numbered studies of shells, plants, boats or gestures that belong to it. Connect them with a thin pencil route and a few short notes taken from the request. Keep the paint transparent and sunlit from one side, with salt blooms, pencil construction lines and the soft curve of the open page.",
    avoid:
      'invented species names, dense unreadable handwriting, photographic cut-outs, cartoon faces, and objects from faraway inland scenes',
  },
  {
    id: 'motion_echo_look_back',
    category: 'photo-transformation',
    aspectRatio: '1:1',
    objectPosition: '50% 40%',
    referencePolicy: 'person-and-scene',
    treatment:
      'Photograph a clearly adult subject who turns to look back, with the face sharp and three or four fading echoes of the movement trailing behind. Keep the head near the centre of the square, let the echoes follow one smooth arc and hold the surroundings still and simple. Combine a short flash with a slow ambient exposure, so that cool street light streaks softly past warm skin, with fine grain and no hard outlines between the echoes.',
    avoid:
      'extra faces among the echoes, distorted eyes, broken fingers, random light trails, doubled horizons, and a blurred main face',
  },
  {
    id: 'rainy_night_car_snapshot',
    category: 'photo-transformation',
    aspectRatio: '1:1',
    objectPosition: '50% 36%',
    referencePolicy: 'person',
    treatment:
      'Take an intimate night portrait of a clearly adult passenger through the rain-covered side window of a parked car. Fill the square with the face and shoulders behind the glass, slightly off centre, and let drops and soft reflections frame them without covering the eyes. Light the face with the dim dashboard and one warm street lamp, keep the city as large blurred discs, and use the gentle grain of pushed colour film.',
    avoid:
      'a moving car with a distracted driver, readable number plates, vehicle badges, tears or distress, and drops that smear the features',
  },
  {
    id: 'hand_built_clay_world',
    category: 'illustration',
    aspectRatio: '1:1',
    objectPosition: '50% 50%',
    referencePolicy: 'scene',
    treatment:
      'Rebuild the whole scene as a tabletop world of modelling clay with rounded forms, slightly uneven seams and fingerprints in the larger surfaces. View it from a raised three-quarter angle like a small stage set, and keep one clear path from the front edge to the main place. Light it with a soft studio lamp and a warm fill, so that every piece casts a short real shadow, and add tiny props in felt, wire and painted card.',
    avoid:
      'smooth computer-generated plastic, existing film characters, melted details, floating pieces, and real human hands in the picture',
  },
  {
    id: 'ghibli_florist',
    category: 'illustration',
    aspectRatio: '4:5',
    objectPosition: '50% 43%',
    referencePolicy: 'person-and-scene',
    treatment:
      'Paint the scene as a warm frame from a hand-drawn storybook film, with clean pencil outlines for the figures and a richly brushed gouache background. Keep every person at their own age and dressed for their task, place them among plants, tools and small lived-in details, and leave one open window or path for depth. Use gentle morning light with soft green shade, rounded clouds and the slight texture of painted animation paper.',
    avoid:
      'characters or places from existing films, studio signatures, oversized glossy eyes, hard digital gradients, and magical creatures nobody asked for',
  },
  {
    id: 'coastal_storybook_worlds',
    category: 'illustration',
    aspectRatio: '4:5',
    objectPosition: '50% 50%',
    referencePolicy: 'scene',
    treatment:
      'Turn the place into a storybook spread by the sea, seen from a hillside above rooftops, steps and water. Draw it with light brown ink and layered gouache, let winding stairs carry the eye from a detailed foreground to a wide pale horizon, and hide two or three small everyday stories along the way. Fill the air with clear early-summer light, tall white clouds and a fresh breeze shown in cloth and leaves, on softly textured paper.',
    avoid:
      'scenes from known films or books, tropical clichés in a northern place, empty repeated houses, lens effects, and storm damage',
  },
  {
    id: 'crayon_gesture_portraits',
    category: 'illustration',
    aspectRatio: '4:5',
    objectPosition: '50% 38%',
    referencePolicy: 'person',
    treatment:
      'Draw the portrait with thick wax crayons in quick, confident strokes, building the face from a few broad planes and leaving much of the paper bare. Keep the likeness in the tilt of the head, the brows and the mouth, and let the clothing dissolve into loose scribbled gestures. Use four or five colours with one unexpected warm accent, light from the upper side, and keep waxy layers, broken edges and paper grain clearly visible.',
    avoid:
      'childish caricature, photographic shading below the strokes, symmetrical outlines, muddy mixed colours, and exaggerated features',
  },
  {
    id: 'nocturne_story_frames',
    category: 'illustration',
    aspectRatio: '4:5',
    objectPosition: '50% 50%',
    referencePolicy: 'scene',
    treatment:
      'Tell the night scene in three stacked frames of unequal height that show the same place from far, near and close. Paint it in deep blue and umber gouache with sparing ink accents, and let one small lamp travel through all frames as the thread of the story. Keep the light sources few and warm, the shadows transparent enough to find details in, and divide the frames by narrow strips of bare, slightly rough paper.',
    avoid:
      'speech balloons, horror imagery, a different place in each frame, pure black areas without detail, and more than three frames',
  },
  {
    id: 'riviera_postcard_color',
    category: 'photo-transformation',
    aspectRatio: '4:5',
    objectPosition: '50% 54%',
    referencePolicy: 'scene',
    treatment:
      'Give the scene the look of a hand-tinted seaside postcard from a sunny decade, with turquoise water, cream walls and coral accents laid over a crisp photograph. Frame it from a terrace or a raised quay, with a large simple foreground shape and a clear horizon in the upper third. Use high clean sunlight with short shadows, and add slight ink misregistration, a fine halftone and a narrow worn white border without any text.',
    avoid:
      'postage stamps, greeting text, palm trees where none grow, neon saturation, modern cruise ships, and torn corners that hide the view',
  },
  {
    id: 'seaside_comic_panels',
    category: 'illustration',
    aspectRatio: '4:5',
    objectPosition: '50% 50%',
    referencePolicy: 'subject',
    treatment:
      'Draw the subject as one large printed comic frame with a bold contour, two line weights and flat colour separated by coarse halftone dots. Choose the most active moment, tilt the view slightly and let one simple background shape push the subject forward. Use hard light from one side, rendered as solid black shapes, and print it in four slightly misaligned inks on yellowed newsprint with a plain white gutter around the frame.',
    avoid:
      'known comic heroes, sound-effect lettering nobody asked for, speech balloons, publisher marks, smooth gradients, and tiny extra panels',
  },
  {
    id: 'clay_stop_motion_character',
    category: 'photo-transformation',
    aspectRatio: '4:5',
    objectPosition: '50% 37%',
    referencePolicy: 'person',
    treatment:
      'Recreate the person as a stop-motion puppet of matte clay with a slightly enlarged head, simple hands and clothes sewn from real cloth. Keep the likeness through hair, brows, glasses and posture, and pose the puppet from the waist up in front of a small, softly blurred set. Light it like a miniature film stage, with a large warm key and a cool rim, and show thumb marks, stitched seams and tiny felt fibres.',
    avoid:
      'glossy toy plastic, known film puppets, insulting caricature, missing fingers, visible animation rigs, and realistic skin texture',
  },
  {
    id: 'layered_paper_cut_worlds',
    category: 'illustration',
    aspectRatio: '4:5',
    objectPosition: '50% 50%',
    referencePolicy: 'landscape',
    treatment:
      'Build the landscape from seven or eight layers of cut paper set a finger apart in a deep frame. Let each layer follow one ridge, shore or row of trees, dark in front and paler towards the back, and open a clear window in the middle that leads to the horizon. Light it from behind with a warm glow and softly from above, so that every layer throws a real shadow, and show clean knife cuts and the fibre of heavy coloured paper.',
    avoid:
      'printed photographs on the paper, glitter, bent or glued-looking pieces, flat vector shading, and animals or people nobody mentioned',
  },
  {
    id: 'thread_painted_portraits',
    category: 'photo-transformation',
    aspectRatio: '4:5',
    objectPosition: '50% 36%',
    referencePolicy: 'person',
    treatment:
      'Embroider the portrait in dense long and short stitches that follow the planes of the face, the flow of the hair and the folds of the clothes. Place the head large and slightly turned on plain natural linen, and let the stitching thin out towards the shoulders until the cloth shows through. Light it from a low side angle, so that silk and cotton threads catch it differently, and keep single fibres, small knots and slight puckering in view.',
    avoid:
      'cross-stitch pixels, printed fabric, needles touching the face, embroidered lettering, uneven eyes, and a hoop that crops the head',
  },
  {
    id: 'neon_rain_cinema',
    category: 'photo-transformation',
    aspectRatio: '4:5',
    objectPosition: '50% 36%',
    referencePolicy: 'person-and-scene',
    treatment:
      'Shoot a night-time film still of a clearly adult subject on a rain-soaked street, standing close to the camera while the signs behind dissolve into abstract colour. Frame from the chest up, slightly below eye level, with wet ground or glass leading into the depth. Balance one magenta and one cyan light across the face with a soft neutral fill, and keep real skin, rain on cloth, gentle halation and anamorphic blur.',
    avoid:
      'readable or invented sign lettering, robots and implants, weapons, purple fog over everything, plastic skin, and umbrellas across the face',
  },
  {
    id: 'handmade_plush_cat',
    category: 'photo-transformation',
    aspectRatio: '4:5',
    objectPosition: '50% 42%',
    referencePolicy: 'pet',
    treatment:
      'Turn the pet into a handmade plush toy of short mohair, felt and cotton thread that keeps its coat pattern, ear shape and favourite pose. Seat it on a wooden shelf or a folded blanket at its own eye level, with a simple room far out of focus. Use soft window light from the side, let the stitches, a slightly crooked seam and glass eyes show the handwork, and make it look sturdy, friendly and lovingly finished.',
    avoid:
      'a living animal inside the toy, open seams or loose stuffing, sharp pins, brand labels, human clothes nobody asked for, and wrong markings',
  },
  {
    id: 'retro_editorial_collage',
    category: 'graphic-design',
    aspectRatio: '4:5',
    objectPosition: '50% 37%',
    referencePolicy: 'person',
    treatment:
      'Compose an editorial collage around a black-and-white cut-out portrait of the person, with two large coloured paper shapes and one strip of halftone pattern behind it. Let the head overlap the largest shape, leave a third of the page empty and repeat one colour in a single small accent. Light the portrait with a crisp studio key, and finish with scissor edges, slight glue wrinkles, coarse print dots and uncoated paper.',
    avoid:
      'ransom-note lettering, magazine titles, scraps that cover the eyes, random objects without meaning, glitch effects, and extra faces',
  },
  {
    id: 'tiny_cat_detective',
    category: 'experimental',
    aspectRatio: '4:5',
    objectPosition: '50% 45%',
    referencePolicy: 'pet',
    treatment:
      'Cast the pet as a tiny detective who solves a harmless household mystery, photographed like a still from a gentle crime comedy. Put the animal on its natural paws among oversized everyday clues such as a teacup, a ball of wool and a set of crumbs, with at most a loose collar or a small hat. Use one low desk lamp and blue evening light from a window, and keep real fur, whiskers, floating dust in the beam and a shallow focus.',
    avoid:
      'weapons, smoking, tight costumes, a frightened or injured animal, human hands instead of paws, and known fictional detectives',
  },
  {
    id: 'stained_glass_cat',
    category: 'illustration',
    aspectRatio: '4:5',
    objectPosition: '50% 46%',
    referencePolicy: 'pet',
    treatment:
      'Design the pet as a leaded glass window in which the coat pattern becomes pieces of streaky, hand-blown glass. Keep the silhouette simple, place the eyes in the brightest panes and surround the animal with a calm border of leaves or plain quarries. Let daylight come through from behind and throw soft coloured patches on the sill, and show solder joints, small bubbles, uneven lead lines and slightly rippled surfaces.',
    avoid:
      'religious scenes nobody asked for, cracked panes, lead lines across the eyes, printed film textures, and impossible thin slivers',
  },
  {
    id: 'paper_bloom_portrait',
    category: 'graphic-design',
    aspectRatio: '4:5',
    objectPosition: '50% 37%',
    referencePolicy: 'person',
    treatment:
      'Frame a calm front or three-quarter portrait of the person with large flowers folded from layered paper that open around the hair and shoulders. Keep the face photographic and unobstructed, let the petals grow in size towards the lower corners, and hold the palette to three related tones with one contrasting bud. Use soft beauty light from above, and show creases, deckled edges and fine shadows between the petals.',
    avoid:
      'real wilted flowers, petals growing out of the skin, heavy make-up nobody asked for, wedding clichés, and a partly covered face',
  },
  {
    id: 'glazed_mosaic_portrait',
    category: 'illustration',
    aspectRatio: '4:5',
    objectPosition: '50% 37%',
    referencePolicy: 'person',
    treatment:
      'Set the portrait in small hand-cut ceramic tiles whose rows follow the cheeks, the brow and the strands of the hair. Use the smallest pieces around the eyes and the mouth, larger ones for the clothes, and a plain background of two close tones with narrow grout lines. Light the wall from a shallow angle, so that glossy glazes sparkle beside matte ones, and keep chips, slight tilts and the shimmer of a few gold pieces.',
    avoid:
      'uniform square pixels, antique saints or halos, missing tiles in the face, blurred grout lines, and lettering set into the mosaic',
  },
];
