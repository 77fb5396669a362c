import { t } from '../i18n/translate';

/** What somebody is called. Strangers can have a name of nothing but blanks. */
export function nameOf({ display_name: name }: { display_name: string }): string {
  return /[\p{L}\p{N}\p{P}\p{S}]/u.test(name) ? name : t('common.unknown_contact');
}
