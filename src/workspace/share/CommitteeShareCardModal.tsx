import { type KeyboardEvent, useId, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import { showToast } from '../../foundation/toastStore';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { ToggleSwitch } from '../../kit/ToggleSwitch';
import { MarkdownContent } from '../../render/markdown/MarkdownContent';
import { useMathTypesetterReady } from '../../render/markdown/mathTypesetter';
import { type ComparisonCardPayload, useShareCardStore } from '../../render/message/actions/shareCardStore';
import { buildCommitteeMarkdown } from './buildCommitteeMarkdown';
import { CommitteeDocument } from './CommitteeDocument';
import { ShareDialogHeader } from './ShareDialogHeader';
import { sanitizeFileNamePart } from './sanitizeFileNamePart';
import { saveMarkdownDocument } from './saveMarkdownDocument';
import { savePdfDocument } from './savePdfDocument';
import './CommitteeShareCardModal.css';

/** Opens when the user wants to share the answers of several models. */
export function CommitteeShareCardModal() {
  const comparison = useShareCardStore((state) => state.comparison);
  return comparison && <ComparisonReader comparison={comparison} />;
}

function ComparisonReader({ comparison }: { comparison: ComparisonCardPayload }) {
  const { t, locale } = useLocale();
  const titleId = useId();
  const { models, synthesis } = comparison;
  const includeSynthesis = useShareCardStore((state) => state.includeSynthesis);
  const { closeComparisonCard, setIncludeSynthesis } = useShareCardStore.getState();
  const isMathReady = useMathTypesetterReady();
  const [readIndex, setReadIndex] = useState(0);
  const [isExporting, setIsExporting] = useState(false);
  const paper = useRef<HTMLElement>(null);
  const entries = synthesis ? [...models, synthesis] : models;
  const read = entries[readIndex];
  const synthesisLabel = t('chat.share_card.synthesis_label');
  const fileName = `Quorvanel-${sanitizeFileNamePart(t('chat.share_card.committee_filename'))}`;

  async function whileExporting(format: 'Markdown' | 'PDF', action: () => Promise<void>) {
    setIsExporting(true);
    try {
      await action();
    } catch (error) {
      console.warn(`[CommitteeShareCardModal] ${format} export failed:`, error);
      showToast(t('chat.share_card.document_export_failed'), 'error');
    } finally {
      setIsExporting(false);
    }
  }

  const saveMarkdown = () =>
    whileExporting('Markdown', async () => {
      const text = buildCommitteeMarkdown(comparison, includeSynthesis, {
        kicker: t('chat.share_card.committee_kicker', { count: models.length }),
        synthesis: synthesisLabel,
        footer: t('chat.share_card.document_footer'),
      });
      const file = new Blob([text], { type: 'text/markdown;charset=utf-8' });
      const outcome = await saveMarkdownDocument(file, `${fileName}.md`);
      if (outcome === 'saved') showToast(t('chat.share_card.markdown_saved'), 'success');
      if (outcome === 'download-started') showToast(t('chat.share_card.download_started'), 'success');
    });

  const savePdf = () =>
    whileExporting('PDF', async () => {
      if (!paper.current) throw new Error('The document of the comparison is gone');
      const outcome = await savePdfDocument(paper.current, locale, `${fileName}.pdf`);
      if (outcome === 'saved') showToast(t('chat.share_card.pdf_saved'), 'success');
    });

  function moveWithArrows(event: KeyboardEvent<HTMLElement>) {
    const step = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }[event.key];
    const next = event.currentTarget.children[readIndex + (step ?? 0)];
    if (!step || !(next instanceof HTMLElement)) return;
    event.preventDefault();
    next.focus();
    setReadIndex(readIndex + step);
  }

  return (
    <>
      <Dialog labelledBy={titleId} width={960} className="qv-comparison-dialog" onClose={closeComparisonCard}>
        <ShareDialogHeader
          titleId={titleId}
          title={t('chat.share_card.committee_title')}
          icon="grid"
          onClose={closeComparisonCard}
        />
        <nav
          className="qv-comparison-list"
          aria-label={t('chat.share_card.committee_title')}
          onKeyDown={moveWithArrows}
        >
          {entries.map((entry, index) => (
            <button
              // biome-ignore lint/suspicious/noArrayIndexKey: the answers never change places
              key={index}
              type="button"
              aria-current={index === readIndex}
              className={entry === synthesis ? 'qv-comparison-entry is-synthesis' : 'qv-comparison-entry'}
              onClick={() => setReadIndex(index)}
            >
              <ProviderIcon provider={entry.provider} size={18} />
              <span className="qv-truncate">{entry === synthesis ? synthesisLabel : entry.name}</span>
            </button>
          ))}
        </nav>
        {read && (
          // Because of the `key`, each answer starts at its top.
          <div key={readIndex} className="qv-comparison-reader">
            <p className="qv-share-hint">{t('chat.share_card.committee_preview_hint')}</p>
            <div className="qv-comparison-identity">
              <ProviderIcon provider={read.provider} size={24} />
              <div>
                {read === synthesis && <small>{synthesisLabel}</small>}
                <h3 className="qv-section-title">{read.name}</h3>
              </div>
            </div>
            <MarkdownContent content={read.content} fontSize={15} codeActions="portable" />
          </div>
        )}
        <footer className="qv-comparison-footer">
          {synthesis && (
            // biome-ignore lint/a11y/noLabelWithoutControl: the switch is one of its children
            <label>
              <ToggleSwitch
                ariaLabel={t('chat.share_card.include_synthesis')}
                checked={includeSynthesis}
                onChange={setIncludeSynthesis}
              />
              {t('chat.share_card.include_synthesis')}
            </label>
          )}
          <Button icon="notes" disabled={isExporting} onClick={saveMarkdown}>
            {t('chat.share_card.save_markdown')}
          </Button>
          <Button variant="ink" disabled={isExporting || !isMathReady} onClick={savePdf}>
            {t('chat.share_card.save_pdf')}
          </Button>
        </footer>
      </Dialog>
      {createPortal(
        <div className="qv-comparison-paper" inert>
          <CommitteeDocument ref={paper} comparison={comparison} includeSynthesis={includeSynthesis} />
        </div>,
        document.body,
      )}
    </>
  );
}
