import { useState } from 'react';
import { showToast } from '../../foundation/toastStore';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { SettingsRow } from '../blocks/SettingsRow';
import { SettingsSection } from '../blocks/SettingsSection';
import { buildDataExport } from './buildDataExport';

export function DataExportSection() {
  const { t } = useLocale();
  const [isRunning, setIsRunning] = useState(false);
  const [progress, setProgress] = useState<{ done: number; total: number } | null>(null);

  async function exportAll() {
    setIsRunning(true);
    try {
      const outcome = await buildDataExport((done, total) => setProgress({ done, total }));
      if (outcome === 'saved') showToast(t('settings.data.export_done'), 'success');
      if (outcome === 'download-started') showToast(t('chat.share_card.download_started'), 'success');
    } catch (error) {
      console.error('[settings] The export failed:', error);
      showToast(t('settings.data.export_failed'), 'error');
    }
    setIsRunning(false);
    setProgress(null);
  }

  return (
    <SettingsSection title={t('settings.data.export_title')} anchor="export">
      <SettingsRow label={t('settings.data.export_label')} description={t('settings.data.export_desc')}>
        <Button busy={isRunning} className="settings-export" onClick={exportAll}>
          {progress
            ? t('settings.data.export_progress', progress)
            : t(isRunning ? 'settings.data.export_running' : 'settings.data.export_button')}
        </Button>
      </SettingsRow>
    </SettingsSection>
  );
}
