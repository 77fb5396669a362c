/*
 * Renders the compose button and, while that button gives an anchor, a popover menu of the ways to
 * start a conversation. The entries are worked out from the account's message features whenever
 * the open menu renders, so a change of features shows up without further wiring. Picking an entry
 * closes the menu and then runs the entry's own action, which hands over to a dialog or to the
 * agents area. Nothing about the new conversation is kept in this component.
 */
import type { AccountFeatures } from '../../foundation/account/accountFeatures';
import { useUserStore } from '../../foundation/account/userStore';
import { useLocale } from '../../i18n/localeStore';
import type { LabelKey } from '../../i18n/translate';
import type { AppIconName } from '../../kit/icons/AppIcon';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { PopoverMenuItem } from '../../kit/menus/PopoverMenuItem';
import { useMenuButton } from '../../kit/menus/useMenuButton';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { useAppAreaStore } from '../../places/appAreaStore';
import { useAgentScreen } from '../agents/agentScreen';
import { openDialog } from './messagesScreen';
import './messagesSidebar.css';

interface Choice {
  icon: AppIconName;
  label: LabelKey;
  hint: LabelKey;
  /**
   * Left out by entries that can be picked whatever the account's features are.
   */
  disabled?: boolean;
  open(): void;
}

/**
 * A missing feature is treated in two ways: the group entry stays, disabled and with another hint,
 * while the agent entry is left out. With both flags false the menu has two rows, the second one
 * disabled. AGENT is declared further down, which works because this function first runs at render
 * time, when the module has been evaluated.
 */
const choicesFor = ({ agentsEnabled, groupsEnabled }: AccountFeatures['messages']): readonly Choice[] => [
  {
    icon: 'user',
    label: 'messages.compose.direct',
    hint: 'messages.compose.direct_hint',
    open: () => openDialog('direct'),
  },
  {
    icon: 'users',
    label: 'messages.compose.group',
    hint: groupsEnabled ? 'messages.compose.group_hint' : 'messages.compose.group_later',
    disabled: !groupsEnabled,
    open: () => openDialog('group'),
  },
  ...(agentsEnabled ? [AGENT] : []),
];

const AGENT: Choice = {
  icon: 'agent',
  label: 'messages.agent.compose',
  hint: 'messages.agent.compose_hint',
  open() {
    // This runs in a click handler, where hooks may not be called, so both stores are reached
    // through getState and setState.
    useAppAreaStore.getState().openMessages({ kind: 'agents' });
    useAgentScreen.setState({ isCreating: true });
  },
};

/** Starts a conversation with a person, a Group or an Agent. */
export function CreateButton() {
  const { t } = useLocale();
  const features = useUserStore((state) => state.accountFeatures.messages);
  const { anchor, close, menuButton } = useMenuButton();
  return (
    <>
      <TooltipIconButton
        label={t('messages.sidebar.new_message')}
        icon="compose"
        className="qv-icon-button qv-icon-button--round qv-im-create"
        {...menuButton}
      />
      {anchor && (
        <PopoverMenu anchorEl={anchor} align="end" minWidth={264} solid className="qv-im-create-menu" onClose={close}>
          {choicesFor(features).map(({ icon, label, hint, disabled, open }) => (
            <PopoverMenuItem
              key={label}
              icon={icon}
              disabled={disabled}
              label={
                <>
                  {t(label)}
                  <small>{t(hint)}</small>
                </>
              }
              onClick={() => {
                close();
                open();
              }}
            />
          ))}
        </PopoverMenu>
      )}
    </>
  );
}
