import { plainName } from '../../common/plainName';
import { t } from '../i18n/translate';

/** Returns the name of a person or an Agent. */
export const nameOf = ({ display_name: name }: { display_name: string }) => readable(name, t('common.unknown_contact'));

/** Returns the title of a Group or discussion. */
export const titleOf = ({ title }: { title: string }) => readable(title, t('notes.default_title'));

/** Some names consist of invisible characters, so that they couldn't be seen or clicked. */
function readable(text: string, fallback: string): string {
  return /[\p{L}\p{N}\p{P}\p{S}]/u.test(text) ? plainName(text) : fallback;
}
