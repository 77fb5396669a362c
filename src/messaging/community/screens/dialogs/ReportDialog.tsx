import { useState } from 'react';
import { useLocale } from '../../../../i18n/localeStore';
import type { LabelKey } from '../../../../i18n/translate';
import { FormDialog } from '../../../../kit/dialogs/FormDialog';
import { useCommunityStore } from '../../communityStore';
import { type CommunityPost, closeCommunityDialog } from '../communityScreen';
import './choice.css';
import './ReportDialog.css';

const REASONS = {
  spam: 'community.report.reason.spam',
  harassment: 'community.report.reason.harassment',
  hate: 'community.report.reason.hate',
  sexual: 'community.report.reason.sexual',
  violence: 'community.report.reason.violence',
  self_harm: 'community.report.reason.self_harm',
  privacy: 'community.report.reason.privacy',
  copyright: 'community.report.reason.copyright',
  misinformation: 'community.report.reason.misinformation',
  unsafe: 'community.report.reason.unsafe',
  other: 'community.report.reason.other',
} satisfies Record<string, LabelKey>;

export function ReportDialog({ kind, post }: CommunityPost) {
  const { t } = useLocale();
  const [reason, setReason] = useState<string | null>(null);
  const [details, setDetails] = useState('');
  const report = { target_type: kind, target_id: post.id, reason, details: details.trim() };

  return (
    <FormDialog
      title={t('community.report.title')}
      submitLabel={t('community.report.submit')}
      canSubmit={reason !== null}
      onSubmit={() => useCommunityStore.getState().report(report)}
      width={400}
      onClose={closeCommunityDialog}
    >
      <div className="qv-reasons" role="radiogroup" aria-label={t('community.report.reason')}>
        {Object.entries(REASONS).map(([value, label]) => (
          <label key={value} className="qv-im-choice">
            <input
              type="radio"
              name="reason"
              className="qv-radio"
              checked={reason === value}
              onChange={() => setReason(value)}
            />
            {t(label)}
          </label>
        ))}
      </div>
      <label>
        <span className="qv-field-label">{t('community.report.details')}</span>
        <textarea
          className="qv-field"
          rows={2}
          dir="auto"
          value={details}
          placeholder={t('community.report.details_placeholder')}
          onChange={(event) => setDetails(event.target.value)}
        />
      </label>
      <p className="qv-field-hint qv-report-note">{t('community.report.note')}</p>
    </FormDialog>
  );
}
