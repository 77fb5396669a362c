/*
 * Builds the greeting from the local hour and the name in the user store, with a rotating subtitle
 * below it and then the composer, whose wrapper is handed to `useWritingFocus`. The web build also
 * gets a banner above them. A new name in the store renders the greeting again, but the hour is
 * read only during rendering, so an open page can keep an earlier greeting.
 */
import { lazy, Suspense, useRef } from 'react';
import { ZibboMascotIcon } from '../../chat/models/ZibboMascotIcon';
import { ChatComposer } from '../../composer/ChatComposer';
import { useUserStore } from '../../foundation/account/userStore';
import { isWebBuild } from '../../foundation/device/runtime';
import { useLocale } from '../../i18n/localeStore';
import { useRotatingText } from '../../kit/useRotatingText';
import { useWritingFocus } from '../../kit/useWritingFocus';
import { greetingKey } from './greetingKey';
import './WelcomeScreen.css';

/**
 * `lazy` needs a module with a default export, so the named one is wrapped. The import starts when
 * the banner is first rendered, which only the web build does.
 */
const DownloadAppBanner = lazy(async () => ({ default: (await import('./DownloadAppBanner')).DownloadAppBanner }));

/** The home page: a greeting and the message field. */
export function WelcomeScreen() {
  const { t } = useLocale();
  const user = useUserStore((state) => state.currentUser);
  const composer = useRef<HTMLDivElement>(null);
  useWritingFocus(composer);

  const greeting = t(greetingKey(new Date().getHours()));
  // A name of nothing but spaces is trimmed to a falsy string and skipped: '  ' and ' Ann ' give
  // 'Ann'. Without any name, the plain greeting is shown.
  const name = [user?.preferredName, user?.name].map((it) => it?.trim()).find(Boolean);
  return (
    <div className="qv-welcome-scroll">
      {isWebBuild() && (
        <Suspense>
          <DownloadAppBanner />
        </Suspense>
      )}
      <div className="qv-welcome">
        <div className="qv-web-hero">
          <ZibboMascotIcon size={56} />
          <h1 className="qv-web-hero-greeting">{name ? t('welcome.greeting_named', { greeting, name }) : greeting}</h1>
          <WelcomeSubtitle />
        </div>
        <div ref={composer} className="qv-welcome-composer">
          <ChatComposer composerMinHeight={56} />
        </div>
      </div>
    </div>
  );
}

/** A separate component, so that a new subtitle renders nothing else. */
function WelcomeSubtitle() {
  const { t } = useLocale();
  const { text, ref } = useRotatingText<HTMLParagraphElement>(
    [
      t('welcome.subtitle.0'),
      t('welcome.subtitle.1'),
      t('welcome.subtitle.2'),
      t('welcome.subtitle.3'),
      t('welcome.subtitle.4'),
      t('welcome.subtitle.5'),
      t('welcome.subtitle.6'),
      t('welcome.subtitle.7'),
    ],
    { intervalMs: 8000, fadeMs: 500, entrance: 'wipe' },
  );
  return (
    <p ref={ref} className="qv-web-hero-carousel">
      {text}
    </p>
  );
}
