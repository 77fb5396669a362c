import { attachmentKind } from '../../../common/attachmentKind';
import type { ModelDescriptor } from '../../foundation/records/model';
import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';
import { changeDraft, isAnonymousPlace, readDraft, settleAttachment } from '../composerDrafts';
import type { ComposerSurface } from '../useComposerSurface';
import { type PendingAttachment, preparePending, releaseAttachment, toPendingAttachment } from './pendingAttachment';

const MAX_ATTACHMENTS_PER_MESSAGE = 10;

/** The files of the draft in this place, with what the current model and style take of them. */
export function useComposerFiles(place: string, surface: ComposerSurface, hasStyle: boolean) {
  const { model, isImageMode, isImageInputBlocked, isReadOnly } = surface;
  const read = () => readDraft(place).attachments;
  const update = (attachments: readonly PendingAttachment[]) => changeDraft(place, { attachments });

  /** Shows the files at once and prepares them one after another, wherever the user is meanwhile. */
  async function add(files: readonly File[]): Promise<void> {
    const added = files.map(toPendingAttachment);
    update([...read(), ...added]);
    for (const attachment of added) {
      const outcome = await preparePending(attachment, { isKept: !isAnonymousPlace(place) });
      if (!settleAttachment(attachment.id, outcome)) releaseAttachment(outcome);
    }
  }

  return {
    /** What can't be taken is left out, with a word about it. */
    addComposerFiles(files: readonly File[]): void {
      if (files.length === 0 || isReadOnly) return;
      if (isImageInputBlocked) {
        refuseImages(model);
        return;
      }
      const accepted = isImageMode ? files.filter(({ type }) => attachmentKind(type) === 'image') : files;
      if (accepted.length < files.length) showToast(t('chat.input.imagine.images_only'), 'error');

      const max = hasStyle ? 1 : MAX_ATTACHMENTS_PER_MESSAGE;
      const room = Math.max(0, max - read().length);
      if (accepted.length > room) {
        showToast(hasStyle ? t('upload.error.only_one') : t('upload.error.too_many', { max }), 'error');
      }
      if (room > 0) void add(accepted.slice(0, room));
    },

    /** Removes the files that the test does not keep. */
    keepFiles(isKept: (attachment: PendingAttachment) => boolean): void {
      const removed = read().filter((item) => !isKept(item));
      update(read().filter(isKept));
      removed.forEach(releaseAttachment);
    },
  };
}

/** Says that the model takes no pictures. */
export function refuseImages({ displayName }: ModelDescriptor): void {
  showToast(t('chat.input.vision.unsupported', { model: displayName }), 'error');
}
