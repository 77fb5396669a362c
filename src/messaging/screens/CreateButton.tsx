import { useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import type { LabelKey } from '../../i18n/translate';
import { useAppAreaStore } from '../../shell/appAreaStore';
import type { AppIconName } from '../../shell/kit/AppIcon';
import { PopoverMenu } from '../../shell/kit/PopoverMenu';
import { PopoverMenuItem } from '../../shell/kit/PopoverMenuItem';
import { TooltipIconButton } from '../../shell/kit/TooltipIconButton';
import { useAgentScreen } from '../agents/agentScreen';
import { openDialog } from './messagesScreen';
import './messagesSidebar.css';

interface Choice {
  icon: AppIconName;
  label: LabelKey;
  hint: LabelKey;
  open(): void;
}

const CHOICES: readonly Choice[] = [
  {
    icon: 'user',
    label: 'messages.compose.direct',
    hint: 'messages.compose.direct_hint',
    open: () => openDialog('direct'),
  },
  {
    icon: 'users',
    label: 'messages.compose.group',
    hint: 'messages.compose.group_hint',
    open: () => openDialog('group'),
  },
  {
    icon: 'agent',
    label: 'messages.agent.compose',
    hint: 'messages.agent.compose_hint',
    open() {
      useAppAreaStore.getState().openMessages({ kind: 'agents' });
      useAgentScreen.setState({ isCreating: true });
    },
  },
];

/** Begins a conversation with somebody, several people or an Agent. */
export function CreateButton() {
  const { t } = useLocale();
  const [anchor, setAnchor] = useState<Element | null>(null);
  return (
    <>
      <TooltipIconButton
        label={t('messages.sidebar.new_message')}
        icon="compose"
        className="qv-icon-button qv-icon-button--round qv-im-create"
        aria-haspopup="menu"
        aria-expanded={anchor !== null}
        onClick={(event) => setAnchor(anchor ? null : event.currentTarget)}
      />
      {anchor && (
        <PopoverMenu
          anchorEl={anchor}
          align="end"
          minWidth={264}
          solid
          className="qv-im-create-menu"
          onClose={() => setAnchor(null)}
        >
          {CHOICES.map(({ icon, label, hint, open }) => (
            <PopoverMenuItem
              key={label}
              icon={icon}
              label={
                <>
                  {t(label)}
                  <small>{t(hint)}</small>
                </>
              }
              onClick={() => {
                setAnchor(null);
                open();
              }}
            />
          ))}
        </PopoverMenu>
      )}
    </>
  );
}
