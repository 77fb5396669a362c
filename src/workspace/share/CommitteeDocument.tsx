import type { CSSProperties, Ref } from 'react';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import { shareCardReferralUrl } from '../../foundation/siteLinks';
import { useLocale } from '../../i18n/localeStore';
import { QrCode } from '../../kit/QrCode';
import type { ComparisonCardPayload } from '../../render/message/actions/shareCardStore';
import { getShareCardTheme } from '../../render/message/actions/shareCardThemes';
import { cardColors } from './cardColors';
import { ShareBrand } from './ShareBrand';
import { ShareCardBody } from './ShareCardBody';
import './CommitteeDocument.css';

const PAPER = {
  ...cardColors(getShareCardTheme('minimal')),
  '--card-muted': '#8A8A86',
  '--card-divider': '#E8E8E5',
  '--card-qr-border': '#E8E8E5',
} as CSSProperties;

interface CommitteeDocumentProps {
  ref: Ref<HTMLElement>;
  comparison: ComparisonCardPayload;
  includeSynthesis: boolean;
}

/** A document for printing, with all answers one below the other. */
export function CommitteeDocument({ ref, comparison, includeSynthesis }: CommitteeDocumentProps) {
  const { t, locale } = useLocale();
  const { question, models, synthesis } = comparison;
  const kicker = t('chat.share_card.committee_kicker', { count: models.length });
  const providers = models.map(({ provider }) => provider);
  return (
    <article ref={ref} data-theme="light" className="qv-committee-export-document" style={PAPER}>
      <header className="qv-committee-export-masthead">
        <div>
          <CommitteeProviderRoster providers={providers} size={18} />
          <span className="qv-truncate">{kicker}</span>
          <ShareBrand size={26} />
        </div>
        <h1 dir="auto">{question}</h1>
      </header>
      {models.map((answer, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the answers never change places
        <CommitteeDocumentSection key={index} {...answer} />
      ))}
      {includeSynthesis && synthesis && (
        <CommitteeDocumentSection {...synthesis} label={t('chat.share_card.synthesis_label')} />
      )}
      <footer className="qv-committee-export-footer">
        <div>
          <ShareBrand size={36} caption={t('chat.share_card.scan_caption')} />
          <div>
            <CommitteeProviderRoster providers={providers} size={14} />
            <span className="qv-truncate">{kicker}</span>
          </div>
        </div>
        <div className="qv-share-qr">
          <QrCode text={shareCardReferralUrl(locale)} level="M" quietZone={0} />
        </div>
      </footer>
    </article>
  );
}

interface CommitteeDocumentSectionProps {
  provider: string;
  name: string;
  content: string;
  label?: string;
}

function CommitteeDocumentSection({ provider, name, content, label }: CommitteeDocumentSectionProps) {
  return (
    <section className="qv-committee-export-section">
      <header className="qv-committee-export-model-header">
        <ProviderIcon provider={provider} size={22} />
        <div>
          {label && <small>{label}</small>}
          <b>{name}</b>
        </div>
      </header>
      <ShareCardBody markdown={content} fontSize={15} />
    </section>
  );
}

function CommitteeProviderRoster({ providers, size }: { providers: readonly string[]; size: number }) {
  return (
    <span className="qv-committee-export-roster" style={{ '--tile': `${size + 6}px` } as CSSProperties}>
      {providers.map((provider, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two models may have one provider
        <span key={index}>
          <ProviderIcon provider={provider} size={size} />
        </span>
      ))}
    </span>
  );
}
