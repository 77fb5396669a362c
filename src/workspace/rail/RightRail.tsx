import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useChatStore } from '../../chat/chatStore';
import { ADVANCED_WORKSPACE_ENABLED } from '../../foundation/buildFlags';
import { useLocale } from '../../i18n/localeStore';
import type { AppIconName } from '../../kit/icons/AppIcon';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { TooltipIconButton, type TooltipIconButtonProps } from '../../kit/tooltips/TooltipIconButton';
import { useEscapeKey } from '../../kit/useEscapeKey';
import { BELOW_HEADER, conversationScrollBehavior, jumpToMessage } from '../../places/jumpToMessage';
import { showEndOf } from '../conversation/followEnd';
import { RIGHT_PANEL_TABS } from '../panels/rightPanelTabs';
import { canShareLink, useShareLinkStore } from '../share/shareLinkStore';
import { AttachFromLibrary } from './AttachFromLibrary';
import { ConnectPanel } from './ConnectPanel';
import { ExportMenu } from './ExportMenu';
import { findStreamContainer } from './findStreamContainer';
import { ReadingPreferences } from './ReadingPreferences';
import { useRailFocus } from './useRailFocus';
import './RightRail.css';

/** In pixels. In a narrower column, the text leaves no margin. */
const NARROWEST_COLUMN_WITH_MARGIN = 760;

type Popover = 'connect' | 'export' | 'reading';

/** The tools for the open conversation, in the margin beside it or behind a handle. */
export function RightRail({ isMobile }: { isMobile: boolean }) {
  const { t } = useLocale();
  const rail = useRef<HTMLDivElement>(null);
  const [toolbar, setToolbar] = useState<HTMLElement | null>(null);
  const [popover, setPopover] = useState<{ name: Popover; button: HTMLElement } | null>(null);
  const [isPickingFiles, setIsPickingFiles] = useState(false);
  const [isUnfolded, setIsUnfolded] = useState(false);
  const hasMargin = useHasMargin(rail);
  const isFolded = isMobile || !hasMargin;
  const openTab = useChatStore((state) => state.rightPanelTab);
  const conversation = useChatStore(({ conversations, selectedConversationId }) =>
    conversations.find(({ id }) => id === selectedConversationId),
  );
  const isInCloud = conversation && canShareLink(conversation);
  const isHandle = isFolded && !isUnfolded;
  const isOverPage = isFolded && isUnfolded;

  useRailFocus(rail, isFolded);

  function close() {
    setPopover(null);
    setIsUnfolded(false);
  }
  const andClose = (action: () => void) => () => {
    // Runs while the pressed tool is still there: a dialog that opens remembers it, and returns the focus to its place.
    flushSync(action);
    close();
  };
  useEscapeKey(close, isOverPage);
  useOutsidePress(rail, close, isOverPage);

  const popoverButton = (name: Popover, icon: AppIconName, label: string) => (
    <RailButton
      icon={icon}
      label={label}
      aria-haspopup={name === 'export' ? 'menu' : 'dialog'}
      aria-expanded={popover?.name === name}
      onClick={({ currentTarget }) => setPopover(popover?.name === name ? null : { name, button: currentTarget })}
    />
  );

  return (
    <div ref={rail} className={isFolded ? 'qv-right-rail is-folded' : 'qv-right-rail'}>
      {isHandle ? (
        <button
          type="button"
          aria-label={t('web.rail.aria')}
          aria-expanded={false}
          className="qv-rail-tools qv-rail-handle"
          onClick={() => setIsUnfolded(true)}
        />
      ) : (
        <div
          ref={setToolbar}
          role="toolbar"
          aria-orientation="vertical"
          aria-label={t('web.rail.aria')}
          className="qv-rail-tools qv-rail-toolbar"
        >
          <RailButton icon="arrowUp" label={t('web.rail.to_top')} onClick={andClose(showStart)} />
          <RailButton icon="arrowDown" label={t('web.rail.to_bottom')} onClick={andClose(showEnd)} />
          <hr className="qv-rail-separator" />
          {RIGHT_PANEL_TABS.map(({ tab, icon, label }) => (
            <RailButton
              key={tab}
              icon={icon}
              label={t(label)}
              aria-pressed={tab === openTab}
              data-side-panel-exempt
              onClick={andClose(() => useChatStore.getState().setRightPanelTab(tab === openTab ? null : tab))}
            />
          ))}
          <hr className="qv-rail-separator" />
          {ADVANCED_WORKSPACE_ENABLED && popoverButton('connect', 'connectors', t('web.rail.connect'))}
          {ADVANCED_WORKSPACE_ENABLED && isInCloud && (
            <RailButton
              icon="notebook"
              label={t('notebook.save_convo')}
              onClick={andClose(() => void saveToNotebook(conversation.id))}
            />
          )}
          {isInCloud && (
            <RailButton
              icon="share"
              label={t('chat.share.tooltip')}
              onClick={andClose(() => useShareLinkStore.getState().openShareModal(conversation.id))}
            />
          )}
          {popoverButton('export', 'download', t('web.rail.export'))}
          {popoverButton('reading', 'sliders', t('web.rail.reading'))}
        </div>
      )}

      {popover?.name === 'export' && (
        <ExportMenu anchorEl={popover.button} onClose={() => setPopover(null)} onChosen={close} />
      )}
      {popover?.name === 'reading' && (
        <PopoverMenu
          anchorEl={toolbar}
          placement="beside"
          align="end"
          solid
          role="dialog"
          ariaLabel={t('web.rail.reading')}
          className="qv-reading-popover"
          onClose={() => setPopover(null)}
        >
          <ReadingPreferences />
        </PopoverMenu>
      )}
      {ADVANCED_WORKSPACE_ENABLED && popover?.name === 'connect' && (
        <ConnectPanel
          anchorEl={popover.button}
          onClose={() => setPopover(null)}
          onChosen={close}
          onPickFromLibrary={() => setIsPickingFiles(true)}
        />
      )}
      {ADVANCED_WORKSPACE_ENABLED && isPickingFiles && <AttachFromLibrary onClose={() => setIsPickingFiles(false)} />}
    </div>
  );
}

function RailButton(props: TooltipIconButtonProps) {
  return <TooltipIconButton tooltipPlacement="left" {...props} />;
}

function showStart() {
  const first = useChatStore.getState().currentMessages()[0];
  const stream = findStreamContainer();
  if (!first || !stream) return;
  // The beginning of a long conversation is only rendered when it is needed.
  if (!stream.querySelector(`[data-message-id="${CSS.escape(first.id)}"]`)) {
    jumpToMessage(first.id, { scrollMarginTop: BELOW_HEADER });
  } else {
    stream.scrollTo({ top: 0, behavior: conversationScrollBehavior() });
  }
}

function showEnd() {
  const stream = findStreamContainer();
  if (stream) showEndOf(stream);
}

async function saveToNotebook(conversationId: string) {
  const { useNotebookStore } = await import('../../library/notebookStore');
  useNotebookStore.getState().openSavePicker(conversationId);
}

/** Returns whether the main column has space for the tools beside the text. */
function useHasMargin(rail: RefObject<HTMLElement | null>): boolean {
  const [hasMargin, setHasMargin] = useState(true);
  useLayoutEffect(() => {
    const column = rail.current?.parentElement;
    if (!column) return;
    const measure = () => setHasMargin(column.clientWidth >= NARROWEST_COLUMN_WITH_MARGIN);
    const size = new ResizeObserver(measure);
    size.observe(column);
    measure();
    return () => size.disconnect();
  }, [rail]);
  return hasMargin;
}

/** Calls `onPress` on a click outside the rail. Its popovers are elsewhere in the document, but belong to it. */
function useOutsidePress(rail: RefObject<HTMLElement | null>, onPress: () => void, isActive: boolean) {
  const press = useEffectEvent(onPress);
  useEffect(() => {
    if (!isActive) return;
    const onPointerDown = ({ target }: PointerEvent) => {
      const isInside = rail.current?.contains(target as Node) || (target as Element).closest('.qv-menu');
      if (!isInside) press();
    };
    document.addEventListener('pointerdown', onPointerDown, true);
    return () => document.removeEventListener('pointerdown', onPointerDown, true);
  }, [rail, isActive]);
}
