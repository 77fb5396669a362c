import type { ComponentProps, KeyboardEvent, ReactNode, RefObject } from 'react';
import { LiquidGlassComposerCard } from '../../composer/glass/LiquidGlassComposerCard';
import { AppIcon } from '../../kit/icons/AppIcon';
import { TooltipButton } from '../../kit/tooltips/TooltipButton';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import '../../composer/toolbar/SendButton.css';
import './ComposerCard.css';

interface ComposerCardProps {
  className?: string;
  text: string;
  placeholder: string;
  sendLabel: string;
  canSend: boolean;
  /** By how many characters the text exceeds the cloud's limit. */
  excess?: number;
  /** The message that the text replies to. */
  target?: { title: string; text: string; cancelLabel: string; onCancel: () => void } | null;
  /** Shown below the card. */
  notice: string;
  onChange: (text: string) => void;
  onSend: () => void;
  /** Returns true if it has handled the key. */
  onKeyDown?: (event: KeyboardEvent) => boolean;
  field?: RefObject<HTMLTextAreaElement | null>;
  fieldProps?: ComponentProps<'textarea'>;
  /** Shown between the text and the send button. */
  children?: ReactNode;
}

/** The field for writing to people. Enter sends, Escape removes the message to reply to. */
export function ComposerCard({
  className = '',
  text,
  placeholder,
  sendLabel,
  canSend,
  excess = 0,
  target,
  notice,
  onChange,
  onSend,
  onKeyDown,
  field,
  fieldProps,
  children,
}: ComposerCardProps) {
  return (
    <>
      <LiquidGlassComposerCard className={`qv-im-composer-card ${className}`}>
        {target && (
          <div className="quorvanel-reply-quote qv-im-reply">
            <div className="quorvanel-reply-quote-open">
              <span className="quorvanel-reply-quote-title">{target.title}</span>
              <span className="quorvanel-reply-quote-text" dir="auto">
                {target.text}
              </span>
            </div>
            <TooltipIconButton label={target.cancelLabel} icon="close" iconSize={15} onClick={target.onCancel} />
          </div>
        )}
        <div className="qv-im-composer-line">
          <textarea
            ref={field}
            className="qv-im-composer-text"
            rows={1}
            dir="auto"
            value={text}
            placeholder={placeholder}
            aria-label={placeholder}
            {...fieldProps}
            onChange={(event) => onChange(event.target.value)}
            onKeyDown={(event) => {
              if (event.nativeEvent.isComposing || onKeyDown?.(event)) return;
              if (event.key === 'Escape') target?.onCancel();
              if (event.key !== 'Enter' || event.shiftKey) return;
              event.preventDefault();
              onSend();
            }}
          />
          {excess > 0 && <span className="qv-im-excess">{-excess}</span>}
          {children}
          <TooltipButton
            className="qv-send-button"
            aria-label={sendLabel}
            tooltip={sendLabel}
            disabled={!canSend}
            onClick={onSend}
          >
            <AppIcon name="arrowUp" size={16} strokeWidth={2} />
          </TooltipButton>
        </div>
      </LiquidGlassComposerCard>
      <p className="qv-ai-disclaimer">{notice}</p>
    </>
  );
}
