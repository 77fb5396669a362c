import type { CommunitySpace } from '../../../foundation/api/communityApi';
import { getLocale } from '../../../i18n/localeStore';
import { t } from '../../../i18n/translate';

/** "4,182 members · 326 discussions" */
export function spaceFacts({ member_count: members, discussion_count: discussions }: CommunitySpace): string {
  const format = (count: number) => new Intl.NumberFormat(getLocale()).format(count);
  return [
    t('community.members', { count: format(members) }),
    t('community.discussions', { count: format(discussions) }),
  ].join(' · ');
}
