import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import type { ImageStyleTemplate } from '../../render/imageStyles/imageStyle';
import './ImageTemplateCard.css';

interface ImageTemplateCardProps {
  template: ImageStyleTemplate;
  selected: boolean;
  variant?: 'rail' | 'gallery';
  imageLoading?: 'eager' | 'lazy';
  onChoose: (template: ImageStyleTemplate) => void;
}

export function ImageTemplateCard({
  template,
  selected,
  variant = 'rail',
  imageLoading = 'lazy',
  onChoose,
}: ImageTemplateCardProps) {
  const { t } = useLocale();
  const name = t(template.labelKey);
  return (
    <button
      type="button"
      className={`qv-image-creation-template qv-image-creation-template--${variant}`}
      aria-label={t('image.create.template.use', { style: name })}
      aria-pressed={selected}
      title={name}
      onClick={() => onChoose(template)}
    >
      <span className="qv-image-frame">
        <img
          src={template.imageUrl}
          alt=""
          className="qv-image-picture"
          style={{ objectPosition: template.objectPosition }}
          draggable={false}
          decoding="async"
          loading={imageLoading}
        />
        {selected && (
          <span className="qv-image-chosen">
            <AppIcon name="check" size={13} />
          </span>
        )}
      </span>
      <span className="qv-image-name">{name}</span>
    </button>
  );
}
