import { useMemo } from 'react';
import { useLocale } from '../i18n/localeStore';
import { translate } from '../i18n/translate';
import { useRotatingText } from '../kit/useRotatingText';

const TEXT_COUNT = 20;

/**
 * Returns the text for the empty field of the start page: an invitation to write, then sample questions, in rotation.
 * Enter sends the question that is shown.
 */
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
    /** False for the invitation, which isn't a question. */
    canSend: text !== '' && text !== t('chat.input.rotating.0'),
    ref,
  };
}
