import { useId } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { Dialog } from '../../kit/dialogs/Dialog';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import type { ImageStyleCategory, ImageStyleTemplate } from '../../render/imageStyles/imageStyle';
import { IMAGE_STYLE_TEMPLATES, IMAGE_TEMPLATE_CATEGORIES } from '../../render/imageStyles/imageStyleTemplates';
import { ImageTemplateCard } from './ImageTemplateCard';
import './ImageTemplateGallery.css';

interface ImageTemplateGalleryProps {
  selectedId: string | null;
  /** Null shows every style. */
  category: ImageStyleCategory | null;
  onCategoryChange: (category: ImageStyleCategory | null) => void;
  onChoose: (template: ImageStyleTemplate) => void;
  onClose: () => void;
}

export function ImageTemplateGallery(props: ImageTemplateGalleryProps) {
  const { selectedId, category, onCategoryChange, onChoose, onClose } = props;
  const { t } = useLocale();
  const titleId = useId();
  const subtitleId = useId();
  return (
    <Dialog
      labelledBy={titleId}
      describedBy={subtitleId}
      width={980}
      className="qv-image-template-gallery"
      backdropClassName="qv-image-template-gallery-backdrop no-drag"
      onClose={onClose}
    >
      <header>
        <div>
          <h2 id={titleId} className="qv-dialog-title">
            {t('image.create.gallery.title')}
          </h2>
          <p id={subtitleId}>{t('image.create.gallery.subtitle')}</p>
        </div>
        <TooltipIconButton icon="close" label={t('image.create.gallery.close')} data-initial-focus onClick={onClose} />
      </header>
      <div className="qv-image-categories">
        {IMAGE_TEMPLATE_CATEGORIES.map(({ id, labelKey }) => (
          <button
            key={labelKey}
            type="button"
            className="qv-image-category"
            aria-pressed={id === category}
            onClick={() => onCategoryChange(id)}
          >
            {t(labelKey)}
          </button>
        ))}
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements: these aren't fields of a form */}
      <div role="group" aria-label={t('image.create.gallery.label')} className="qv-image-grid">
        {IMAGE_STYLE_TEMPLATES.filter((template) => category === null || template.category === category).map(
          (template) => (
            <ImageTemplateCard
              key={template.id}
              template={template}
              selected={template.id === selectedId}
              variant="gallery"
              onChoose={onChoose}
            />
          ),
        )}
      </div>
    </Dialog>
  );
}
