import { useMemo } from 'react';
import { useLocale } from '../i18n/localeStore';
import { translate } from '../i18n/translate';
import { useRotatingText } from '../kit/useRotatingText';

const TEXT_COUNT = 20;

/** The line that invites to write, in turns with sample questions. Enter sends a question that stands there. */
export function useSampleQuestion({ isPaused }: { isPaused: boolean }) {
  const { t, locale } = useLocale();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the texts follow the language
  const texts = useMemo(
    () => Array.from({ length: TEXT_COUNT }, (_, index) => translate(`chat.input.rotating.${index}`)),
    [locale],
  );
  const { text, ref } = useRotatingText<HTMLDivElement>(texts, { intervalMs: 6000, fadeMs: 500, paused: isPaused });
  return {
    text,
    /** The invitation itself is no question. */
    canSend: text !== '' && text !== t('chat.input.rotating.0'),
    ref,
  };
}
