import { type MouseEvent, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { useChatStore } from '../../../chat/chatStore';
import { useModelsStore } from '../../../chat/models/modelsStore';
import { resolveReasoningEffort } from '../../../chat/models/reasoningEffort';
import type { ModelDescriptor } from '../../../foundation/records/model';
import { isDesktopApp, isDesktopPointerShell } from '../../../foundation/runtime';
import { useLocale } from '../../../i18n/localeStore';
import { AppIcon } from '../../../shell/kit/AppIcon';
import { useEscapeKey } from '../../../shell/kit/useEscapeKey';
import { OPEN_SETTINGS_EVENT, openSettings } from '../../../shell/openSettings';
import { MenuPanel } from './MenuPanel';
import { ModelRow } from './ModelRow';
import { MyModelsList } from './MyModelsList';
import { listCloudModels, type ModelScope, thinkingControlOf } from './modelMenuLists';
import { type MainMenuOptions, type MenuPlace, placeMainMenu, placeSubmenu } from './placeModelMenu';
import { ReasoningLevelList } from './ReasoningLevelList';
import { ThinkingRow } from './ThinkingRow';
import { useModelDescriptionCard } from './useModelDescriptionCard';
import './ModelMenu.css';

/** The pointer may leave a row for the submenu that it opened. */
const SUBMENU_CLOSE_DELAY_MS = 200;

type SubmenuName = 'myModels' | 'reasoning';

interface Submenu {
  name: SubmenuName;
  place: MenuPlace;
  takesFocus: boolean;
}

export interface ModelMenuProps extends Omit<MainMenuOptions, 'maxHeight'> {
  trigger: HTMLElement;
  scope: ModelScope;
  /** Whether the user opened the menu with the keyboard. */
  takesFocus: boolean;
  onClose: () => void;
}

export function ModelMenu({ trigger, scope, takesFocus, onClose, offsetY, align, forceDirection }: ModelMenuProps) {
  const { t } = useLocale();
  const catalog = useModelsStore((state) => state.catalog);
  const currentModel = useChatStore((state) => state.currentModel);
  const effort = useChatStore((state) => resolveReasoningEffort(state.currentModel, state.reasoningEffortByModel));
  const setModel = useChatStore((state) => state.setModel);
  const { hoverOf, card } = useModelDescriptionCard();
  const [place, setPlace] = useState<MenuPlace | null>(null);
  const [submenu, setSubmenu] = useState<Submenu | null>(null);
  const [side, setSide] = useState<'left' | 'right'>('right');
  const submenuRow = useRef<HTMLElement>(null);
  const closeTimer = useRef<number | undefined>(undefined);

  const [maxHeight, submenuWidth] = isDesktopPointerShell() ? [480, 276] : [460, 264];

  useLayoutEffect(() => {
    const placeMenu = () => {
      const options = { maxHeight, offsetY, align, forceDirection };
      setPlace(placeMainMenu(trigger.getBoundingClientRect(), viewport(), options));
      setSubmenu(null);
    };
    placeMenu();
    window.addEventListener('resize', placeMenu);
    return () => window.removeEventListener('resize', placeMenu);
  }, [trigger, maxHeight, offsetY, align, forceDirection]);

  useEscapeKey(onClose);
  useCloseFromOutside(trigger, onClose);
  useEffect(() => () => clearTimeout(closeTimer.current), []);

  const keepSubmenu = () => clearTimeout(closeTimer.current);
  const closeSubmenuSoon = () => {
    clearTimeout(closeTimer.current);
    closeTimer.current = window.setTimeout(() => setSubmenu(null), SUBMENU_CLOSE_DELAY_MS);
  };
  const panelHover = { onMouseEnter: keepSubmenu, onMouseLeave: closeSubmenuSoon };

  function openSubmenu(name: SubmenuName, row: HTMLElement, byKeyboard: boolean) {
    keepSubmenu();
    const menu = row.closest('.qv-model-menu') ?? row;
    const { side: nextSide, ...nextPlace } = placeSubmenu(
      menu.getBoundingClientRect(),
      row.getBoundingClientRect(),
      viewport(),
      { width: submenuWidth, maxHeight },
    );
    submenuRow.current = row;
    setSide(nextSide);
    setSubmenu({ name, place: nextPlace, takesFocus: byKeyboard });
  }

  function closeSubmenu() {
    setSubmenu(null);
    if (submenu?.takesFocus) submenuRow.current?.focus();
  }

  function submenuRowProps(name: SubmenuName) {
    return {
      type: 'button',
      className: 'qv-menu-item',
      'aria-haspopup': 'dialog',
      'aria-expanded': submenu?.name === name,
      onMouseEnter: (event: MouseEvent<HTMLElement>) => openSubmenu(name, event.currentTarget, false),
      onMouseLeave: closeSubmenuSoon,
      // A click without a pointer comes from Enter or the space bar. With one, the submenu is open already.
      onClick: (event: MouseEvent<HTMLElement>) => openSubmenu(name, event.currentTarget, event.detail === 0),
    } as const;
  }
  const arrow = (
    <AppIcon name={side === 'right' ? 'chevronRight' : 'chevronLeft'} size={14} className="qv-menu-item-arrow" />
  );

  function choose(model: ModelDescriptor) {
    setModel(model);
    onClose();
  }

  if (!place) return null;
  const thinking = thinkingControlOf(currentModel);
  return (
    <>
      <MenuPanel label={t('model_selector.current_model')} style={place} takesFocus={takesFocus} {...panelHover}>
        <div className="qv-model-menu-scroll">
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
          style={{ ...submenu.place, width: submenuWidth }}
          takesFocus={submenu.takesFocus}
          onBack={closeSubmenu}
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

/** The settings cover the menu, so they close it as a press beside it does. */
function useCloseFromOutside(trigger: HTMLElement, onClose: () => void) {
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const onMouseDown = ({ target }: globalThis.MouseEvent) => {
      const isInside = target instanceof Element && target.closest('.qv-model-menu, .qv-model-description');
      if (!isInside && !trigger.contains(target as Node)) close();
    };
    window.addEventListener('mousedown', onMouseDown, true);
    window.addEventListener(OPEN_SETTINGS_EVENT, close);
    return () => {
      window.removeEventListener('mousedown', onMouseDown, true);
      window.removeEventListener(OPEN_SETTINGS_EVENT, close);
    };
  }, [trigger]);
}

function viewport() {
  return { width: window.innerWidth, height: window.innerHeight };
}
