import { type FormEvent, useId, useState } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import type { LabelKey } from '../../../i18n/translate';
import { Button } from '../../../kit/Button';
import { Dialog } from '../../../kit/Dialog';
import { useCommunityStore } from '../communityStore';
import { type CommunityPost, closeCommunityDialog } from './communityScreen';
import '../../screens/dialogs.css';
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
  const titleId = useId();
  const [reason, setReason] = useState<string | null>(null);
  const [details, setDetails] = useState('');
  const [isSending, setIsSending] = useState(false);

  async function send(event: FormEvent) {
    event.preventDefault();
    const form = event.currentTarget;
    setIsSending(true);
    const report = { target_type: kind, target_id: post.id, reason, details: details.trim() };
    const isSent = await useCommunityStore.getState().report(report);
    setIsSending(false);
    if (isSent && form.isConnected) closeCommunityDialog();
  }

  return (
    <Dialog labelledBy={titleId} width={400} className="qv-im-dialog" holdsInput onClose={closeCommunityDialog}>
      <h2 id={titleId} className="qv-dialog-title">
        {t('community.report.title')}
      </h2>
      <form onSubmit={send}>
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
        <label className="qv-field-label">
          {t('community.report.details')}
          <textarea
            className="qv-field"
            rows={2}
            dir="auto"
            value={details}
            placeholder={t('community.report.details_placeholder')}
            onChange={(event) => setDetails(event.target.value)}
          />
        </label>
        <p className="qv-field-hint">{t('community.report.note')}</p>
        <div className="qv-dialog-actions">
          <Button onClick={closeCommunityDialog}>{t('common.cancel')}</Button>
          <Button variant="primary" type="submit" busy={isSending} disabled={reason === null}>
            {t('community.report.submit')}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
