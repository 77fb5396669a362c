const FOLDER = './image-templates';

/** The preview images of styles that are no longer offered. */
export const IMAGE_TEMPLATE_THUMBNAILS = picturesOf('image-template', [
  'bloom',
  'portrait',
  'poster',
  'product',
  'scene',
  'museum_muse',
  'cozy_folk',
  'seaside_comic',
  'pop_ink',
  'crayon_portrait',
  'storybook_supper',
  'soft_crayon',
  'cozy_oil',
  'coastal_anime',
  'riviera_postcard',
  'whimsical_society',
  'classic_still_life',
  'nostalgic_table',
  'nocturne_bar',
]);

/** The preview images of the current styles. Some use the file with which they were first published. */
export const IMAGE_EFFECT_TEMPLATE_THUMBNAILS = {
  ...picturesOf('effect', [
    'torn_landmark_field_guide',
    'vintage_woodblock_landscape',
    'zero_gravity_home_chaos',
    'travel_archive_editorial',
    'billboard_reality_break',
    'quiet_metaphor_poster',
    'rural_golden_hour_editorial',
    'vintage_city_travel_poster',
    'sunlit_surf_snapshot',
    'cinematic_shadow_walk',
    'rain_washed_city_cover',
    'coastal_field_notes',
    'motion_echo_look_back',
    'rainy_night_car_snapshot',
    'hand_built_clay_world',
    'neon_rain_cinema',
    'handmade_plush_cat',
    'retro_editorial_collage',
    'tiny_cat_detective',
    'stained_glass_cat',
    'paper_bloom_portrait',
    'glazed_mosaic_portrait',
  ]),
  ghibli_florist: `${FOLDER}/skill-ghibli-florist-after-v1.webp`,
  coastal_storybook_worlds: IMAGE_TEMPLATE_THUMBNAILS.coastal_anime,
  crayon_gesture_portraits: `${FOLDER}/effect-crayon-gesture-portraits-v2.webp`,
  nocturne_story_frames: IMAGE_TEMPLATE_THUMBNAILS.nocturne_bar,
  riviera_postcard_color: IMAGE_TEMPLATE_THUMBNAILS.riviera_postcard,
  seaside_comic_panels: IMAGE_TEMPLATE_THUMBNAILS.seaside_comic,
  clay_stop_motion_character: `${FOLDER}/effect-clay-stop-motion-v1.webp`,
  layered_paper_cut_worlds: `${FOLDER}/effect-layered-paper-cut-v1.webp`,
  thread_painted_portraits: `${FOLDER}/effect-thread-painted-portrait-v1.webp`,
};

function picturesOf<Id extends string>(prefix: string, ids: readonly Id[]): Record<Id, string> {
  const entries = ids.map((id) => [id, `${FOLDER}/${prefix}-${id.replaceAll('_', '-')}-v1.webp`]);
  return Object.fromEntries(entries) as Record<Id, string>;
}
