import { aiMistakesUrl } from '../../foundation/siteLinks';
import { useLocale } from '../../i18n/localeStore';
import './AiDisclaimer.css';

/** The line below the composer of a conversation. */
export function AiDisclaimer() {
  const { t, locale } = useLocale();
  return (
    <p className="qv-ai-disclaimer">
      {t('chat.ai_disclaimer')}{' '}
      <a href={aiMistakesUrl(locale)} target="_blank" rel="noopener noreferrer">
        {t('chat.ai_disclaimer_learn_more')}
      </a>
    </p>
  );
}
