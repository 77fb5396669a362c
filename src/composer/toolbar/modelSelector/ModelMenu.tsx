/*
 * Shows the menu of cloud models, with rows that open a submenu beside them for the user's own
 * models or for the reasoning level. At most one submenu is open, and its state keeps the row
 * element as the anchor. Hover opens it at once, while leaving starts a timer that both panels and
 * the submenu rows share, so entering a panel in time keeps it open. Choosing a model from either
 * list reports it and then closes the whole menu.
 */
import { type MouseEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useChatStore } from '../../../chat/chatStore';
import { useModelsStore } from '../../../chat/models/modelsStore';
import { resolveReasoningEffort } from '../../../chat/models/reasoningEffort';
import { isDesktopApp, isDesktopPointerShell } from '../../../foundation/device/runtime';
import type { ModelDescriptor } from '../../../foundation/records/model';
import { useLocale } from '../../../i18n/localeStore';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { OPEN_SETTINGS_EVENT, openSettings } from '../../../places/openSettings';
import { MenuPanel } from './MenuPanel';
import { ModelRow } from './ModelRow';
import { MyModelsList } from './MyModelsList';
import { listCloudModels, type ModelScope, thinkingControlOf } from './modelMenuLists';
import { ReasoningLevelList } from './ReasoningLevelList';
import { ThinkingRow } from './ThinkingRow';
import { useModelDescriptionCard } from './useModelDescriptionCard';
import './ModelMenu.css';

/** Gives the pointer time to move from a row to the submenu that it opened. */
const SUBMENU_CLOSE_DELAY_MS = 200;
const MIN_HEIGHT = 120;
/** In pixels. The menu opens upwards only if there is this much more space above. */
const EXTRA_ROOM_ABOVE = 48;
/** Between the row and the submenu. The row ends 5 px before the menu, so the submenu overlaps the menu by 2 px. */
const SUBMENU_GAP = 3;

/**
 * Also the React key of the submenu's panel, so a switch from one submenu to the other mounts a
 * new panel instead of reusing the old one.
 */
type SubmenuName = 'myModels' | 'reasoning';

interface Submenu {
  name: SubmenuName;
  row: HTMLElement;
}

interface ModelMenuProps {
  trigger: HTMLElement;
  /**
   * Passed to both the cloud list and the list of own models, so the two are narrowed alike.
   */
  scope: ModelScope;
  onChoose: (model: ModelDescriptor) => void;
  onClose: () => void;
  /** In pixels, between the trigger and the menu. */
  offsetY?: number;
  align?: 'start' | 'end';
  /**
   * Fixes the side of the menu. Without it the menu asks for the bottom but leaves the side free
   * to change.
   */
  forceDirection?: 'up' | 'down';
}

export function ModelMenu({
  trigger,
  scope,
  onChoose,
  onClose,
  offsetY = 6,
  align = 'start',
  forceDirection,
}: ModelMenuProps) {
  const { t } = useLocale();
  const catalog = useModelsStore((state) => state.catalog);
  const currentModel = useChatStore((state) => state.currentModel);
  // Resolved inside the selector from the model and the stored choices by model, so it follows a
  // change of either.
  const effort = useChatStore((state) => resolveReasoningEffort(state.currentModel, state.reasoningEffortByModel));
  // One call serves the rows of both lists, so they share a single card, which is rendered beside
  // the panels.
  const { hoverOf, card } = useModelDescriptionCard();
  const [submenu, setSubmenu] = useState<Submenu | null>(null);
  // Reported by the submenu's panel once it is placed, and used for the direction of the arrows.
  // It outlives the submenu, so the arrows keep the last known side.
  const [submenuSide, setSubmenuSide] = useState('right');
  // Kept in a ref, because a render must not lose the pending timer and a new timer needs no
  // render.
  const closeTimer = useRef<number | undefined>(undefined);
  useCloseForSettings(onClose);
  // Stops a pending timer when the menu unmounts.
  useEffect(() => () => clearTimeout(closeTimer.current), []);

  // The maximum height applies to the menu and the submenu alike, but the width only to the
  // submenu. The menu itself gets no width and fits its content.
  const [maxHeight, submenuWidth] = isDesktopPointerShell() ? [480, 276] : [460, 264];
  const height = { max: maxHeight, min: MIN_HEIGHT };

  const keepSubmenu = () => clearTimeout(closeTimer.current);
  // Clears the earlier timer first, so that repeated leaving restarts the 200 ms and leaves just
  // one timer to cancel.
  const closeSubmenuSoon = () => {
    clearTimeout(closeTimer.current);
    closeTimer.current = window.setTimeout(() => setSubmenu(null), SUBMENU_CLOSE_DELAY_MS);
  };
  // Both panels get the same handlers. On the way from the menu to the submenu, leaving the first
  // starts the timer and entering the second cancels it.
  const panelHover = { onMouseEnter: keepSubmenu, onMouseLeave: closeSubmenuSoon };

  // Closes only the submenu and at once: on going back, or after a reasoning level is chosen.
  // Escape inside the submenu is wired to `onClose` instead and ends the whole menu.
  const closeSubmenu = () => setSubmenu(null);

  // The timer must be cancelled here too. Moving from one submenu row to the other starts it, and
  // 200 ms later it would close the submenu that has just opened.
  function openSubmenu(name: SubmenuName, row: HTMLElement) {
    keepSubmenu();
    setSubmenu({ name, row });
  }

  function submenuRowProps(name: SubmenuName) {
    return {
      type: 'button',
      className: 'qv-menu-item',
      'aria-haspopup': 'dialog',
      'aria-expanded': submenu?.name === name,
      onMouseEnter: (event: MouseEvent<HTMLElement>) => openSubmenu(name, event.currentTarget),
      onMouseLeave: closeSubmenuSoon,
      // A click opens but never toggles. With a mouse, the hover has already opened the submenu,
      // and a toggle would close it again. It also lets the keyboard open it.
      onClick: (event: MouseEvent<HTMLElement>) => openSubmenu(name, event.currentTarget),
    } as const;
  }
  const arrow = (
    <AppIcon name={submenuSide === 'left' ? 'chevronLeft' : 'chevronRight'} size={14} className="qv-menu-item-arrow" />
  );

  function choose(model: ModelDescriptor) {
    onChoose(model);
    onClose();
  }

  // 'levels' gives a row with a submenu, provided there is an effort to show. 'toggle' and
  // 'native-fixed' give a row without one, and no value leaves the section out.
  const thinking = thinkingControlOf(currentModel);
  return (
    <>
      <MenuPanel
        label={t('model_selector.current_model')}
        anchor={trigger}
        side={forceDirection === 'up' ? 'top' : 'bottom'}
        isSideFixed={forceDirection !== undefined}
        align={align}
        gap={offsetY}
        height={{ ...height, extraAbove: EXTRA_ROOM_ABOVE }}
        onClose={onClose}
        {...panelHover}
      >
        <div className="qv-model-menu-scroll scrollbar-in-menu">
          {listCloudModels(catalog, scope).map((model) => (
            <ModelRow
              key={model.id}
              model={model}
              isCurrent={model.id === currentModel.id}
              hover={hoverOf(model)}
              onChoose={choose}
            />
          ))}
        </div>
        {isDesktopApp() && (
          <>
            <div className="qv-menu-divider" />
            <button {...submenuRowProps('myModels')}>
              <AppIcon name="key" size={15} />
              <span className="qv-menu-item-label">{t('model_selector.my_models')}</span>
              {arrow}
            </button>
          </>
        )}
        {thinking && <div className="qv-menu-divider" />}
        {thinking === 'levels' && effort && (
          <button {...submenuRowProps('reasoning')}>
            <AppIcon name="sliders" size={15} />
            <span className="qv-menu-item-label">{t('model_selector.reasoning_effort')}</span>
            <span className="qv-menu-item-hint">{t(`chat.thinking.level.${effort}`)}</span>
            {arrow}
          </button>
        )}
        {(thinking === 'toggle' || thinking === 'native-fixed') && (
          <ThinkingRow isFixed={thinking === 'native-fixed'} />
        )}
      </MenuPanel>
      {submenu && (
        <MenuPanel
          key={submenu.name}
          label={submenu.name === 'myModels' ? t('model_selector.my_models') : t('model_selector.reasoning_effort')}
          className="qv-model-submenu"
          anchor={submenu.row}
          side="beside"
          align="end"
          gap={SUBMENU_GAP}
          height={height}
          width={submenuWidth}
          onClose={closeSubmenu}
          onEscape={onClose}
          onBack={closeSubmenu}
          onPlaced={setSubmenuSide}
          {...panelHover}
        >
          {submenu.name === 'myModels' ? (
            <MyModelsList
              scope={scope}
              hoverOf={hoverOf}
              onChoose={choose}
              onConfigure={() => openSettings('models')}
            />
          ) : (
            <ReasoningLevelList onChosen={closeSubmenu} />
          )}
        </MenuPanel>
      )}
      {card}
    </>
  );
}

/** Closes the menu when the settings open, because they cover it. */
function useCloseForSettings(onClose: () => void) {
  // Lets the listener, which is added once, call the `onClose` of the latest render.
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const onOpenSettings = () => close();
    window.addEventListener(OPEN_SETTINGS_EVENT, onOpenSettings);
    return () => window.removeEventListener(OPEN_SETTINGS_EVENT, onOpenSettings);
  }, []);
}
