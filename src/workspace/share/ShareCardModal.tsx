/*
 * Lets the user pick a theme and a part of a reply, and turns the resulting card into a PNG or
 * JPEG. Text selected in the lower pane becomes the snippet, shownSnippet derives the card's text
 * from it, and the card on the stage is the very element that gets exported. Copying and saving
 * both go through draw for the picture and whileBusy for the busy state and error reports. Theme
 * and question switch live in the store, the snippet only in the mounted editor.
 */
import { type CSSProperties, useId, useLayoutEffect, useRef, useState } from 'react';
import { showToast } from '../../foundation/toastStore';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { useCopiedNotice } from '../../render/blocks/useCopiedNotice';
import { selectionToMarkdown } from '../../render/markdown/copy/selectionToMarkdown';
import { MarkdownContent } from '../../render/markdown/MarkdownContent';
import { type ShareCardPayload, useShareCardStore } from '../../render/message/actions/shareCardStore';
import { getShareCardTheme, SHARE_CARD_THEMES } from '../../render/message/actions/shareCardThemes';
import { copyImage } from '../../render/message/attachments/copyImage';
import { drawExport } from '../export/drawExport';
import { canvasToImage, saveExport } from '../export/saveExport';
import { cardColors } from './cardColors';
import { ShareCard } from './ShareCard';
import { ShareDialogHeader } from './ShareDialogHeader';
import { ShareSwitchRow } from './ShareSwitchRow';
import { sanitizeFileNamePart } from './sanitizeFileNamePart';
import { SHARE_CARD_QUOTE_MAX, shownSnippet } from './shownSnippet';
import { ThemeSwatchPreview } from './ThemeSwatchPreview';
import './ShareCardModal.css';

const SHARE_CARD_CAPTURE_SCALE = 3;
const SHARE_CARD_COPIED_MS = 1600;

/** Opens when the user wants to share a part of a reply as an image. */
export function ShareCardModal() {
  const payload = useShareCardStore((state) => state.payload);
  // With no payload the editor isn't mounted, so its snippet and busy flag start afresh when a
  // card is opened after that.
  return payload && <CardEditor payload={payload} />;
}

function CardEditor({ payload }: { payload: ShareCardPayload }) {
  const { t } = useLocale();
  const titleId = useId();
  const { quote, question, modelName, modelProvider } = payload;
  const { themeId, includeQuestion } = useShareCardStore();
  // The actions are read once per render without a subscription; the values above are subscribed
  // to, so a change of theme or switch renders the editor again.
  const { closeShareCard, setThemeId, setIncludeQuestion } = useShareCardStore.getState();
  const theme = getShareCardTheme(themeId);
  // Holds Markdown, not plain text. The quote is only its starting value; takeSelection and
  // takeAll replace it later.
  const [snippet, setSnippet] = useState(quote);
  const [isBusy, setIsBusy] = useState(false);
  const [isCopied, , showCopied] = useCopiedNotice(SHARE_CARD_COPIED_MS);
  const card = useRef<HTMLDivElement>(null);
  const source = useRef<HTMLDivElement>(null);
  const cardHeight = useHeight(card);
  const shown = shownSnippet(snippet, quote);
  // Counts the trimmed selection rather than the text on the card, so the counter can go past
  // SHARE_CARD_QUOTE_MAX and be marked as over.
  const length = snippet.trim().length;

  // Draws the card as it is at this moment. The format is chosen only in the last step, when the
  // canvas becomes a Blob.
  async function draw(mimeType: 'image/png' | 'image/jpeg'): Promise<Blob> {
    // The ref is null once the card has been unmounted. The error ends up in whileBusy, which
    // reports it like any other failed export.
    if (!card.current) throw new Error('The share card is gone');
    const options = { scale: SHARE_CARD_CAPTURE_SCALE, backgroundColor: theme.background };
    return canvasToImage(await drawExport(card.current, options), mimeType);
  }

  // Wraps each export. The busy flag disables all three buttons, so two exports can't be started
  // side by side, and finally clears it after a failure too. Errors stop here: the user gets one
  // general message, and the name only tells copy from save in the log.
  async function whileBusy(name: 'copy' | 'save', action: () => Promise<void>) {
    setIsBusy(true);
    try {
      await action();
    } catch (error) {
      console.warn(`[ShareCardModal] ${name} image failed:`, error);
      showToast(t('chat.share_card.export_failed'), 'error');
    } finally {
      setIsBusy(false);
    }
  }

  const copy = () =>
    whileBusy('copy', async () => {
      const picture = await draw('image/png');
      await copyImage(new Uint8Array(await picture.arrayBuffer()));
      // Comes after the awaited copy, so a copy that throws shows neither the check mark nor the
      // success message.
      showCopied();
      showToast(t('chat.share_card.copied'), 'success');
    });

  const save = (format: 'png' | 'jpg') =>
    whileBusy('save', async () => {
      // The format doubles as the file extension, so 'jpg' has to be mapped to its MIME type,
      // which is spelled 'image/jpeg'.
      const picture = await draw(format === 'png' ? 'image/png' : 'image/jpeg');
      const outcome = await saveExport(picture, `Quorvanel-${sanitizeFileNamePart(modelName)}-snippet.${format}`);
      // Cancelling isn't an error: the dialog becomes usable again without any message.
      if (outcome !== 'canceled') showToast(t('chat.share_card.saved'), 'success');
    });

  /** Listens on the document, because the mouse button may be released anywhere. */
  function followSelection() {
    // The once option removes the listener after a single release, so nothing has to be cleaned up
    // here. It is added on mouse down in the source text, so a press elsewhere in the dialog
    // doesn't start it.
    document.addEventListener('mouseup', takeSelection, { once: true });
  }
  function takeSelection() {
    const selection = window.getSelection();
    // A plain click leaves a collapsed selection and keeps the current snippet. The anchor is
    // where the selection began, so one that starts in the source text counts even if the mouse is
    // released outside it.
    if (!selection || selection.isCollapsed || !source.current?.contains(selection.anchorNode)) return;
    const chosen = selectionToMarkdown(selection);
    // A selection that yields no Markdown keeps the previous snippet instead of emptying the card.
    if (chosen) setSnippet(chosen);
  }
  function takeAll() {
    // Removes the highlight, which would otherwise still mark a part while the card shows the
    // whole quote.
    window.getSelection()?.removeAllRanges();
    setSnippet(quote);
  }

  // Shared by the three export buttons, which are also disabled when there is no text to put on
  // the card.
  const buttonProps = { size: 'small', disabled: isBusy || !shown } as const;
  return (
    <Dialog labelledBy={titleId} width={720} className="qv-share-card-modal" onClose={closeShareCard}>
      <div className="qv-share-stage" inert>
        <div className="qv-share-preview" style={{ '--card-height': `${cardHeight}px` } as CSSProperties}>
          <ShareCard
            ref={card}
            quote={shown}
            question={includeQuestion ? question : null}
            modelProvider={modelProvider}
            modelName={modelName}
            theme={theme}
          />
        </div>
      </div>
      <ShareDialogHeader titleId={titleId} title={t('chat.share_card.title')} icon="image" onClose={closeShareCard} />
      <div className="qv-share-controls">
        <section>
          <h3 className="qv-field-label">{t('chat.share_card.theme_label')}</h3>
          <div className="qv-share-themes">
            {SHARE_CARD_THEMES.map((it) => (
              <button
                key={it.id}
                type="button"
                title={t(it.nameKey)}
                aria-label={t(it.nameKey)}
                aria-pressed={it === theme}
                className="qv-share-theme"
                style={cardColors(it)}
                onClick={() => setThemeId(it.id)}
              >
                <ThemeSwatchPreview quoteStyle={it.quoteStyle} />
              </button>
            ))}
          </div>
        </section>
        {question && (
          <ShareSwitchRow
            icon="quote"
            label={t('chat.share_card.include_question')}
            hint={question}
            isHintCut
            checked={includeQuestion}
            onChange={setIncludeQuestion}
          />
        )}
        <section>
          <div className="qv-share-snippet-head">
            <h3 className="qv-field-label">{t('chat.share_card.snippet_label')}</h3>
            {snippet.trim() !== quote.trim() && (
              <button type="button" className="qv-share-use-full" onClick={takeAll}>
                {t('chat.share_card.use_full')}
              </button>
            )}
            <span className={length > SHARE_CARD_QUOTE_MAX ? 'qv-share-counter is-over' : 'qv-share-counter'}>
              {length}/{SHARE_CARD_QUOTE_MAX}
            </span>
          </div>
          <p className="qv-share-hint">{t('chat.share_card.snippet_readonly_hint')}</p>
          {/* biome-ignore lint/a11y/noStaticElementInteractions: text to select, as on any page */}
          <div ref={source} className="qv-share-snippet" onMouseDown={followSelection}>
            <MarkdownContent content={quote} fontSize={13} codeActions="portable" />
          </div>
        </section>
      </div>
      <footer className="qv-share-actions">
        <Button {...buttonProps} icon={isCopied ? 'check' : 'copy'} onClick={copy}>
          {t(isCopied ? 'chat.share_card.copied_short' : 'chat.share_card.copy_image')}
        </Button>
        <Button {...buttonProps} onClick={() => save('jpg')}>
          {t('chat.share_card.save_jpg')}
        </Button>
        <Button {...buttonProps} variant="primary" onClick={() => save('png')}>
          {t('chat.share_card.save_png')}
        </Button>
      </footer>
    </Dialog>
  );
}

/** Returns the element's layout height in pixels, which doesn't change when it is scaled. */
function useHeight(element: { current: HTMLElement | null }): number {
  // Zero until the first measurement. The layout effect sets the real height before the browser
  // paints, so the preview isn't painted with a --card-height of 0px.
  const [height, setHeight] = useState(0);
  useLayoutEffect(() => {
    // The ref object stays the same between renders, so the effect doesn't run again for an
    // element that appears later; it has to be there at the first commit.
    if (!element.current) return;
    const { current } = element;
    // offsetHeight ignores CSS transforms. A measurement that included them would depend on the
    // preview's own scale, which could feed back into --card-height.
    const measure = () => setHeight(current.offsetHeight);
    const size = new ResizeObserver(measure);
    size.observe(current);
    // The observer reports only later, so the first height is taken by hand. Later changes, such
    // as another snippet or theme, arrive through the observer.
    measure();
    return () => size.disconnect();
  }, [element]);
  return height;
}
