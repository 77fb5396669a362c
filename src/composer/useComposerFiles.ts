import { showToast } from '../foundation/toastStore';
import { useLocale } from '../i18n/localeStore';
import { isImageMimeType } from '../render/message/isImageMimeType';
import type { ComposerSurface } from './useComposerSurface';
import { usePendingAttachments } from './usePendingAttachments';

const MAX_ATTACHMENTS_PER_MESSAGE = 10;

/** The attachments of the message, with what the current model and style take of them. */
export function useComposerFiles(surface: ComposerSurface, hasStyle: boolean) {
  const { t } = useLocale();
  const { attachments, add, keep, handOver } = usePendingAttachments();
  const { model, isImageMode, isImageInputBlocked, isReadOnly } = surface;
  const refuseImages = () => showToast(t('chat.input.vision.unsupported', { model: model.displayName }), 'error');

  return {
    attachments,
    keep,
    handOver,
    refuseImages,

    /** What can't be taken is left out, with a word about it. */
    addFiles(files: readonly File[]): void {
      if (files.length === 0 || isReadOnly) return;
      if (isImageInputBlocked) {
        refuseImages();
        return;
      }
      const accepted = isImageMode ? files.filter(({ type }) => isImageMimeType(type)) : files;
      if (accepted.length < files.length) showToast(t('chat.input.imagine.images_only'), 'error');

      const max = hasStyle ? 1 : MAX_ATTACHMENTS_PER_MESSAGE;
      const room = Math.max(0, max - attachments.length);
      if (accepted.length > room) showToast(t('upload.error.too_many', { max }), 'error');
      if (room > 0) void add(accepted.slice(0, room));
    },
  };
}
