import { useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { ChipRemoveButton } from '../../render/chips/ChipRemoveButton';
import type { SelectedImageStyle } from '../../render/imageStyles/imageStyle';
import './SelectedStyleCard.css';

interface SelectedStyleCardProps {
  style: SelectedImageStyle;
  onRemove: () => void;
}

export function SelectedStyleCard({ style, onRemove }: SelectedStyleCardProps) {
  const { t } = useLocale();
  const [isPictureMissing, setIsPictureMissing] = useState(false);
  return (
    <fieldset className="qv-selected-style" aria-label={t('image.create.template.selected', { style: style.label })}>
      {!isPictureMissing && (
        <img
          src={style.imageUrl}
          alt=""
          style={{ objectPosition: style.objectPosition }}
          onError={() => setIsPictureMissing(true)}
        />
      )}
      <span className="qv-truncate">{style.label}</span>
      <ChipRemoveButton
        size="small"
        label={t('image.create.template.remove', { style: style.label })}
        onClick={onRemove}
      />
    </fieldset>
  );
}
