import { plainName } from '../../common/plainName';
import { t } from '../i18n/translate';

/** What somebody is called. */
export const nameOf = ({ display_name: name }: { display_name: string }) => readable(name, t('common.unknown_contact'));

/** What a stranger called a Group or discussion. */
export const titleOf = ({ title }: { title: string }) => readable(title, t('notes.default_title'));

/** Some consist of nothing that can be seen, or pressed. */
function readable(text: string, fallback: string): string {
  return /[\p{L}\p{N}\p{P}\p{S}]/u.test(text) ? plainName(text) : fallback;
}
