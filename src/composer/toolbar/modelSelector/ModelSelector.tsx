/*
 * Shows the current model of the chat store in a pill and opens the model menu from it. The open
 * state lives here, and every change of it passes through one function that also informs the
 * parent. A chosen model goes to the parent's callback, and the pill changes when the store does.
 * While the conversation concerned is streaming, the pill can't open the menu, although an open
 * one can still be closed.
 */
import { useRef, useState } from 'react';
import { useChatStore } from '../../../chat/chatStore';
import { ModelBadge } from '../../../chat/models/ModelBadge';
import { ProviderIcon } from '../../../chat/models/ProviderIcon';
import { resolveReasoningEffort } from '../../../chat/models/reasoningEffort';
import type { ModelDescriptor } from '../../../foundation/records/model';
import { useLocale } from '../../../i18n/localeStore';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { useDelayedTooltip } from '../../../kit/tooltips/useDelayedTooltip';
import { ModelMenu } from './ModelMenu';
import { type ModelScope, thinkingControlOf } from './modelMenuLists';
import './ModelSelector.css';

interface ModelSelectorProps {
  /**
   * This component does not store the choice itself, so the callback has to, as with the store's
   * `setModel`.
   */
  onChoose: (model: ModelDescriptor) => void;
  disabled?: boolean;
  scope?: ModelScope;
  dropdownAlign?: 'start' | 'end';
  onOpenChange?: (isOpen: boolean) => void;
  /** In pixels, between the pill and its menu. */
  dropdownOffsetY?: number;
  /**
   * Left out, the menu is free to choose its side.
   */
  forceDirection?: 'up' | 'down';
  /** Shows the name only on hover while a conversation is open or the composer is `compact`. */
  adaptiveName?: boolean;
  /**
   * Has an effect only together with `adaptiveName`.
   */
  compact?: boolean;
  /** The conversation in which the model replies. Default: the open one. */
  conversationId?: string | null;
}

/** The pill that shows the selected model, with a menu to select another one and to set its reasoning. */
export function ModelSelector({
  onChoose,
  disabled = false,
  scope = 'text',
  dropdownAlign,
  onOpenChange,
  dropdownOffsetY,
  forceDirection,
  adaptiveName = false,
  compact = false,
  conversationId,
}: ModelSelectorProps) {
  const { t } = useLocale();
  const model = useChatStore((state) => state.currentModel);
  const thinkingLabel = useThinkingLabel();
  // Only `undefined` falls back to the open conversation. Null is kept as it is and stands for no
  // conversation, so the pill then keeps its full name unless it is `compact`.
  const openId = useChatStore((state) =>
    conversationId === undefined ? state.selectedConversationId : conversationId,
  );
  const isStreaming = useChatStore((state) => state.isConversationStreaming(openId));
  // The menu is anchored to this element, so it is rendered only once the ref is set.
  const trigger = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  // The tooltip is left out while the menu is open, so the two don't show together.
  const { triggerProps, element: tooltip } = useDelayedTooltip(t('model_selector.switch_model'), {
    placement: 'above',
  });

  // Clicks on the pill and the menu's own closing both come through here, so `onOpenChange` hears
  // of each.
  function setOpen(next: boolean) {
    setIsOpen(next);
    onOpenChange?.(next);
  }

  // During a reply the pill is marked with `aria-disabled` rather than `disabled`, so it can still
  // take the focus. The click handler has to block the opening itself: `isOpen || !isStreaming`
  // lets a click close the menu but not open it.
  return (
    <>
      <button
        ref={trigger}
        type="button"
        className={
          adaptiveName && (openId !== null || compact) ? 'qv-chip qv-model-pill is-short' : 'qv-chip qv-model-pill'
        }
        disabled={disabled}
        aria-disabled={isStreaming || undefined}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => (isOpen || !isStreaming) && setOpen(!isOpen)}
        {...triggerProps}
      >
        <ProviderIcon provider={model.provider} size={16} />
        <span className="qv-model-pill-name">
          <span className="qv-truncate">{model.displayName}</span>
          {thinkingLabel && <em>· {thinkingLabel}</em>}
          {model.badge && <ModelBadge badge={model.badge} />}
        </span>
        <AppIcon name="chevronDown" size={12} />
      </button>
      {!isOpen && tooltip}
      {isOpen && trigger.current && (
        <ModelMenu
          trigger={trigger.current}
          scope={scope}
          onChoose={onChoose}
          offsetY={dropdownOffsetY}
          align={dropdownAlign}
          forceDirection={forceDirection}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}

/** Returns the label for the current model's thinking, or null if it is off or can't be set. */
function useThinkingLabel(): string | null {
  const { t } = useLocale();
  const model = useChatStore((state) => state.currentModel);
  const isThinkingEnabled = useChatStore((state) => state.thinkingEnabled);
  const effort = useChatStore((state) => resolveReasoningEffort(model, state.reasoningEffortByModel));
  // The kind of control decides which setting counts. With 'levels' the effort gives the label and
  // `thinkingEnabled` is ignored, while with 'toggle' it is the other way round.
  const control = thinkingControlOf(model);
  if (control === 'levels') return effort && effort !== 'off' ? t(`chat.thinking.level.${effort}`) : null;
  // Any other kind, such as 'native-fixed', gives null even if thinking is enabled in the store,
  // because the user has no choice to be shown.
  return control === 'toggle' && isThinkingEnabled ? t('model_selector.pill_thinking') : null;
}
