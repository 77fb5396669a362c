import { canReadFile } from '../../chat/context/canReadFile';
import { findSeeingModel } from '../../chat/models/modelAccess';
import { useLocale } from '../../i18n/localeStore';
import { describeTooMuch, isImage, isTooMuchFor, type PendingAttachment } from '../attachments/pendingAttachment';
import { useComposer } from '../composerContext';
import { ComposerNotice } from './ComposerNotice';

interface ComposerNoticesProps {
  attachments: readonly PendingAttachment[];
  hasStyle: boolean;
  onKeepFirst: () => void;
}

/** Tells the user what will happen to the attachments, such as that the model can't read one. */
export function ComposerNotices({ attachments, hasStyle, onKeepFirst }: ComposerNoticesProps) {
  const { t } = useLocale();
  const { surface, chooseModel } = useComposer();
  const { model, isImageModel, isCommittee, isImageInputBlocked, takesReferenceImages } = surface;
  const hasTooManyImages = hasStyle && attachments.length > 1;
  const hasImage = attachments.some(isImage);
  const isBlind = hasImage && !isCommittee && (isImageInputBlocked || (!model.supportsVision && !isImageModel));
  const unreadFiles = attachments.filter(
    (attachment) =>
      !attachment.error &&
      !isImageModel &&
      !isCommittee &&
      !isImage(attachment) &&
      !canReadFile(model, attachment.file),
  );
  const seeingModel = isBlind && !isImageInputBlocked ? findSeeingModel(model) : undefined;

  return (
    <div className="qv-composer-notices">
      {attachments.map(({ id, error }) => error && <ComposerNotice key={id} icon="error" text={error} />)}
      {hasTooManyImages && (
        <ComposerNotice
          icon="image"
          text={t('image.create.template.single_reference_hint')}
          action={{ label: t('image.create.template.keep_first_reference'), onClick: onKeepFirst }}
        />
      )}
      {isBlind && (
        <ComposerNotice
          icon="eyeOff"
          text={t('chat.input.vision.unsupported', { model: model.displayName })}
          action={
            seeingModel && {
              label: t('chat.input.vision.switch_action', { model: seeingModel.displayName }),
              onClick: () => chooseModel(seeingModel),
            }
          }
        />
      )}
      {isCommittee && attachments.length > 0 && (
        <ComposerNotice icon="paperclip" text={t('committee.no_attachments')} />
      )}
      {unreadFiles.length > 0 && (
        <ComposerNotice
          icon="eyeOff"
          text={t('chat.input.file.unsupported', {
            model: model.displayName,
            file: unreadFiles.map(({ file }) => file.name).join(', '),
            count: unreadFiles.length,
          })}
        />
      )}
      {!isCommittee && isTooMuchFor(model, attachments) && (
        <ComposerNotice icon="error" text={describeTooMuch(model)} />
      )}
      {takesReferenceImages && hasImage && !hasTooManyImages && (
        <ComposerNotice icon="edit" text={t('chat.input.imagine.edit_mode')} />
      )}
    </div>
  );
}
