import { useRef } from 'react';
import { ChatComposer } from '../../composer/ChatComposer';
import { useLocale } from '../../i18n/localeStore';
import { useWritingFocus } from '../../kit/useWritingFocus';
// Uses the styles of an ordinary new chat's greeting, which it replaces.
import '../../workspace/conversation/WelcomeScreen.css';
import { AppIcon } from '../../kit/icons/AppIcon';
import './IncognitoWelcome.css';

/** The start page of a chat that isn't saved. */
export function IncognitoWelcome() {
  const { t } = useLocale();
  const page = useRef<HTMLDivElement>(null);
  useWritingFocus(page);
  return (
    <div className="qv-welcome-scroll">
      <div ref={page} className="qv-welcome">
        <div className="qv-web-hero">
          <span className="qv-incognito-badge">
            <AppIcon name="hatGlasses" size={24} />
          </span>
          <h1 className="qv-web-hero-greeting">{t('web.incognito.title')}</h1>
          <p className="qv-incognito-text">{t('web.incognito.description')}</p>
        </div>
        <ChatComposer composerMinHeight={56} hideAnonymousNotice />
      </div>
    </div>
  );
}
