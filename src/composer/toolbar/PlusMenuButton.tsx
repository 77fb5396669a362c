/*
 * Offers files, web search and apps behind one plus button. The button's element is kept as the
 * anchor and doubles as the open state: null means closed. The surface decides which entries
 * appear, and the pickers themselves are opened through the composer context.
 */
import { useState } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { showToast } from '../../foundation/toastStore';
import { useLocale } from '../../i18n/localeStore';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { PopoverMenuDivider } from '../../kit/menus/PopoverMenuDivider';
import { PopoverMenuItem } from '../../kit/menus/PopoverMenuItem';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { useComposer } from '../composerContext';
import { isPlaceForApps } from '../connectors/useReferenceableApps';
import { toggleWebSearch } from './toggleWebSearch';

/** The menu with everything that can be added to a message. */
export function PlusMenuButton() {
  const { t } = useLocale();
  const { surface, openFilePicker, openConnectorPicker } = useComposer();
  // Subscribed, unlike a read through getState, so the switch in the open menu follows the setting
  // at once.
  const isSearchOn = useChatStore((state) => state.webSearchEnabled);
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const { model, isImageMode, isImageInputBlocked, isReadOnly, canSearchWeb, needsSearchKey } = surface;
  // Serves as the button's label and as the toast, so both give the same reason for the refusal.
  const refusal = t('chat.input.vision.unsupported', { model: model.displayName });
  // The second condition hides an open menu as soon as images become blocked, for instance through
  // a change of the model, although the anchor is still set.
  const isOpen = anchor !== null && !isImageInputBlocked;

  return (
    <>
      <TooltipIconButton
        label={isImageInputBlocked ? refusal : t('chat.input.plus.tooltip')}
        icon="plus"
        iconSize={18}
        tooltipPlacement="above"
        className={`qv-icon-button qv-icon-button--round${isImageInputBlocked ? ' is-unavailable' : ''}`}
        disabled={isReadOnly}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={({ currentTarget }) => {
          // A blocked button isn't disabled, only styled as unavailable, so that a press can still
          // explain why. Only a read-only chat disables it.
          if (isImageInputBlocked) showToast(refusal, 'error');
          else setAnchor(isOpen ? null : currentTarget);
        }}
      />
      {isOpen && (
        <PopoverMenu anchorEl={anchor} onClose={() => setAnchor(null)} ariaLabel={t('chat.input.plus.tooltip')}>
          <PopoverMenuItem
            icon="paperclip"
            label={t('chat.input.plus.add_files')}
            onClick={() => {
              // The menu is closed first, so that it isn't left open behind the file picker.
              setAnchor(null);
              openFilePicker();
            }}
          />
          {(canSearchWeb || needsSearchKey) && !isImageMode && (
            <>
              <PopoverMenuDivider />
              <PopoverMenuItem
                icon="globe"
                label={t('chat.input.plus.web_search')}
                checked={canSearchWeb && isSearchOn}
                isSwitch
                onClick={() => {
                  // With a key in place the menu stays open, and the user sees the switch change.
                  // While the key is missing, the switch is drawn as off even if the setting is
                  // on, because checked also requires canSearchWeb.
                  if (needsSearchKey) setAnchor(null); // the notice would cover the menu
                  toggleWebSearch(surface);
                }}
              />
            </>
          )}
          {isPlaceForApps(surface) && (
            <>
              <PopoverMenuDivider />
              <PopoverMenuItem
                icon="connectors"
                label={t('connectors.reference.picker_title')}
                onClick={() => {
                  // As with the files, one surface replaces the other: the menu goes before the
                  // picker for apps comes.
                  setAnchor(null);
                  openConnectorPicker();
                }}
              />
            </>
          )}
        </PopoverMenu>
      )}
    </>
  );
}
