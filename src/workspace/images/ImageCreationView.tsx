/*
 * Combines a message field with a rail of featured styles and a gallery with more of them. The
 * rail and the gallery both set one selected ID, from which the style for the composer is derived
 * on each render. The composer clears that ID when the style is removed or the message is
 * submitted, so a style applies to one message only. The gallery is mounted only while it is open.
 */
import { useId, useRef, useState } from 'react';
import { ChatComposer } from '../../composer/ChatComposer';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { useWritingFocus } from '../../kit/useWritingFocus';
import type { ImageStyleCategory, SelectedImageStyle } from '../../render/imageStyles/imageStyle';
import { FEATURED_IMAGE_STYLE_TEMPLATES, findImageStyleTemplate } from '../../render/imageStyles/imageStyleTemplates';
import { ImageTemplateCard } from './ImageTemplateCard';
import { ImageTemplateGallery } from './ImageTemplateGallery';
import { Painter } from './Painter';
import './ImageCreationView.css';

/** The templates that are visible when the page opens. */
const IMAGE_TEMPLATE_EAGER_COUNT = 4;

/** The start page for creating an image, with a message field and optional styles. */
export function ImageCreationView() {
  const { t } = useLocale();
  const titleId = useId();
  // Only the ID is stored, so the rail, the gallery and the composer can't disagree about the
  // chosen style.
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const [isGalleryOpen, setIsGalleryOpen] = useState(false);
  // Kept here and not in the gallery, which loses its own state each time it is closed. Null means
  // that no category has been chosen.
  const [category, setCategory] = useState<ImageStyleCategory | null>(null);
  // Wraps the whole composer, so the hook gets an element that contains the message field.
  const composer = useRef<HTMLDivElement>(null);
  useWritingFocus(composer);

  // Without a selection there is no template, and the composer gets null as its style.
  const template = findImageStyleTemplate(selectedId);
  let style: SelectedImageStyle | null = null;
  if (template) {
    // The composer takes a finished label, so the key is replaced by its translation. As this
    // happens on each render, the label follows a change of the language.
    const { labelKey, ...rest } = template;
    style = { ...rest, label: t(labelKey) };
  }
  // Used both for removing the style by hand and after submitting. Without the second use, the
  // next image would get the same style again.
  const clearStyle = () => setSelectedId(null);

  return (
    <section className="qv-image-creation-view" aria-labelledby={titleId}>
      <div className="qv-image-creation-hero">
        <Painter />
        <h1 id={titleId}>{t('image.create.title')}</h1>
        <p>{t('image.create.subtitle')}</p>
      </div>
      <div ref={composer} className="qv-image-creation-input">
        <ChatComposer
          composerMinHeight={56}
          placeholderOverride={t('chat.input.imagine.placeholder')}
          selectedImageStyle={style}
          onClearImageStyle={clearStyle}
          onImageStyleSubmitted={clearStyle}
          surfaceVariant="image-creation"
        />
      </div>
      <div className="qv-image-creation-template-rail">
        <header>
          <h2 className="qv-group-title">{t('image.create.templates_label')}</h2>
          <button
            type="button"
            className="qv-image-more"
            aria-haspopup="dialog"
            aria-expanded={isGalleryOpen}
            onClick={() => setIsGalleryOpen(true)}
          >
            {t('image.create.template.view_more')}
            <AppIcon name="arrowRight" size={13} />
          </button>
        </header>
        {/* biome-ignore lint/a11y/useSemanticElements: these aren't fields of a form */}
        <div role="group" aria-label={t('image.create.templates_label')} className="qv-image-rail">
          {FEATURED_IMAGE_STYLE_TEMPLATES.map((featured, index) => (
            <ImageTemplateCard
              key={featured.id}
              template={featured}
              selected={featured.id === selectedId}
              imageLoading={index < IMAGE_TEMPLATE_EAGER_COUNT ? 'eager' : 'lazy'}
              onChoose={({ id }) => setSelectedId(id)}
            />
          ))}
        </div>
      </div>
      {isGalleryOpen && (
        <ImageTemplateGallery
          selectedId={selectedId}
          category={category}
          onCategoryChange={setCategory}
          onChoose={({ id }) => {
            // Choosing also closes the gallery, while onClose below leaves the previous selection
            // as it was. A style that isn't featured has no card in the rail, so none is marked
            // there, but the composer still gets it.
            setSelectedId(id);
            setIsGalleryOpen(false);
          }}
          onClose={() => setIsGalleryOpen(false)}
        />
      )}
    </section>
  );
}
