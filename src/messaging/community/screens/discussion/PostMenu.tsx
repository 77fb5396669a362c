import { signedInUserId } from '../../../../foundation/account/signedInUserId';
import { useLocale } from '../../../../i18n/localeStore';
import { PopoverMenu } from '../../../../kit/menus/PopoverMenu';
import { PopoverMenuItem } from '../../../../kit/menus/PopoverMenuItem';
import { useMenuButton } from '../../../../kit/menus/useMenuButton';
import { TooltipIconButton } from '../../../../kit/tooltips/TooltipIconButton';
import { useCommunityStore } from '../../communityStore';
import { type CommunityPost, openCommunityDialog } from '../communityScreen';

/** The menu of a post. Its author can edit and delete it, everyone else can report it. */
export function PostMenu(target: CommunityPost) {
  const { t } = useLocale();
  const { anchor, close, menuButton } = useMenuButton();
  const { actor } = target.post;
  const isOwn = actor.user_id === signedInUserId();
  const isByAI = target.kind === 'reply' && target.post.actor_type === 'assistant';
  const open = (name: 'edit' | 'delete' | 'report') => () => {
    close();
    openCommunityDialog({ name, ...target });
  };
  return (
    <>
      <TooltipIconButton
        label={t('common.more')}
        icon="more"
        className="qv-icon-button qv-icon-button--small"
        {...menuButton}
      />
      {anchor && (
        <PopoverMenu anchorEl={anchor} align="end" ariaLabel={t('common.more')} onClose={close}>
          {isOwn ? (
            <>
              <PopoverMenuItem icon="edit" label={t('community.action.edit')} onClick={open('edit')} />
              <PopoverMenuItem icon="trash" label={t('common.delete')} danger onClick={open('delete')} />
            </>
          ) : (
            <>
              <PopoverMenuItem icon="flag" label={t('community.action.report')} onClick={open('report')} />
              {!isByAI && (
                <PopoverMenuItem
                  icon="eyeOff"
                  label={t('community.action.block')}
                  onClick={() => {
                    close();
                    void useCommunityStore.getState().blockUser(actor.user_id);
                  }}
                />
              )}
            </>
          )}
        </PopoverMenu>
      )}
    </>
  );
}
