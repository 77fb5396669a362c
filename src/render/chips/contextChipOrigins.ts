/*
 * Maps the origin of a pasted block to the icon and caption key that its chip shows. The table
 * gives each known origin one entry, and the lookup function falls back to the paste entry, so a
 * caller gets something to draw in every such case.
 */
import type { PastedBlockOrigin } from '../../foundation/records/pastedBlock';
import type { LabelKey } from '../../i18n/translate';
import type { AppIconName } from '../../kit/icons/AppIcon';

interface ContextChipOrigin {
  icon: AppIconName;
  captionKey: LabelKey;
}

/**
 * The `Record` type makes the compiler demand an entry for every member of `PastedBlockOrigin`, so
 * a new origin can't be added without choosing its icon and caption here. That check covers
 * compiled code only, not values read from storage.
 */
const CONTEXT_CHIP_ORIGINS: Readonly<Record<PastedBlockOrigin, ContextChipOrigin>> = {
  paste: { icon: 'code', captionKey: 'pasted_content.chip.origin' },
  note: { icon: 'notes', captionKey: 'mention.chip.note' },
  'note-context': { icon: 'brain', captionKey: 'mention.chip.note_context' },
  quote: { icon: 'quote', captionKey: 'mention.chip.quote' },
  skill: { icon: 'skill', captionKey: 'mention.chip.skill' },
  'notebook-source': { icon: 'notebook', captionKey: 'mention.chip.notebook_source' },
  'project-file': { icon: 'folder', captionKey: 'mention.chip.project_file' },
  'image-style': { icon: 'image', captionKey: 'image.create.template.context_label' },
};

/** Returns the icon and caption for an origin. Stored messages may have origins that this version doesn't know. */
export function contextChipOrigin(origin: PastedBlockOrigin | undefined): ContextChipOrigin {
  // Two fallbacks with different causes: the first `??` turns a missing origin into 'paste', the
  // second catches a string without an entry, for which the lookup gives undefined at runtime
  // although the type rules it out. Removing the second as redundant would let undefined reach
  // callers that read `icon`.
  return CONTEXT_CHIP_ORIGINS[origin ?? 'paste'] ?? CONTEXT_CHIP_ORIGINS.paste;
}
