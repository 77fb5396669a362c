/*
 * Renders the picture and name of an image style, with a tooltip above. The style is looked up
 * among the templates by its id, and the picture appears only if the style is found and its image
 * loads. The name is shown in every case.
 */
import { useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { useDelayedTooltip } from '../../kit/tooltips/useDelayedTooltip';
import { findImageStyleTemplate } from '../imageStyles/imageStyleTemplates';
import type { ContextChipContent } from './contextChipContent';
import './ImageStyleReferenceChip.css';

/** Shows the style that an image was requested with. If the style no longer exists, only its name is shown. */
export function ImageStyleReferenceChip({ content }: { content: ContextChipContent }) {
  const { t } = useLocale();
  // Nothing sets this back to false, so a mounted chip doesn't try again after a failed load.
  const [isPictureMissing, setIsPictureMissing] = useState(false);
  const hint = t('image.create.template.sent_reference_unavailable');
  const { triggerProps, element } = useDelayedTooltip(hint, { placement: 'above' });
  // Without a stored style id, the content's id is used minus its prefix: 'image-style-abc' gives
  // 'abc'.
  const style = findImageStyleTemplate(content.imageStyleId ?? content.id.replace(/^image-style-/, ''));
  const name = style ? t(style.labelKey) : (content.label ?? t('image.create.template.context_label'));
  // The null check also lets TypeScript treat `style` as present where `hasPicture` is tested.
  const hasPicture = style !== null && !isPictureMissing;

  return (
    <div
      role="img"
      aria-label={`${name}. ${hint}`}
      className={`qv-sent-image-style-reference${hasPicture ? '' : ' qv-sent-image-style-reference--missing'}`}
      {...triggerProps}
    >
      {hasPicture && (
        <img
          src={style.imageUrl}
          alt=""
          draggable={false}
          style={{ objectPosition: style.objectPosition }}
          onError={() => setIsPictureMissing(true)}
        />
      )}
      <span>{name}</span>
      {element}
    </div>
  );
}
