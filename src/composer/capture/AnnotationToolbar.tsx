import { type AnnotationStyle, COLORS, colorLuminance, FONT_SIZES, THICKNESSES } from '../../../common/annotationStyle';
import { detectPlatform } from '../../foundation/device/runtime';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';
import { TooltipButton } from '../../kit/tooltips/TooltipButton';

const TOOLTIP_DELAY = 200;

interface AnnotationToolbarProps {
  /** The middle of the toolbar's upper edge. */
  anchor: { x: number; y: number };
  style: AnnotationStyle;
  onStyleChange: (change: Partial<AnnotationStyle>) => void;
  canUndo: boolean;
  canRedo: boolean;
  onUndo: () => void;
  onRedo: () => void;
  onDownload: () => void;
  onCancel: () => void;
  onConfirm: () => void;
}

export function AnnotationToolbar({ anchor, style, onStyleChange, canUndo, canRedo, ...on }: AnnotationToolbarProps) {
  const { t } = useLocale();
  const isMac = detectPlatform() === 'mac';
  const { activeTool } = style;

  const button = (icon: AppIconName, label: string, shortcut: string, onClick: () => void, state = {}) => (
    <TooltipButton
      className="qv-icon-button"
      aria-label={label}
      tooltip={shortcut ? `${label} (${shortcut})` : label}
      tooltipOptions={{ delayMs: TOOLTIP_DELAY }}
      onClick={onClick}
      {...state}
    >
      <AppIcon name={icon} size={16} />
    </TooltipButton>
  );
  const toggle = (next: 'rect' | 'text') => () => onStyleChange({ activeTool: activeTool === next ? null : next });
  const select = (key: 'thickness' | 'fontSize', label: string, options: number[], unit: string) => (
    <select
      className="qv-select"
      aria-label={label}
      value={style[key]}
      onChange={(event) => onStyleChange({ [key]: Number(event.target.value) })}
    >
      {options.map((option) => (
        <option key={option} value={option}>
          {option}
          {unit}
        </option>
      ))}
    </select>
  );

  return (
    <div
      className="qv-annotation-toolbar"
      // Keeps the toolbar inside the window if the selection is at its edge.
      style={{ left: `clamp(160px, ${anchor.x}px, 100vw - 160px)`, top: Math.max(8, anchor.y) }}
      // Otherwise a press would start a new selection.
      onPointerDown={(event) => event.stopPropagation()}
    >
      <div>
        {button('rectangle', t('screenshot.tool.rectangle'), 'R', toggle('rect'), {
          'aria-pressed': activeTool === 'rect',
        })}
        {button('text', t('screenshot.tool.text'), 'T', toggle('text'), { 'aria-pressed': activeTool === 'text' })}
        <hr />
        {button('undo', t('screenshot.tool.undo'), isMac ? '⌘Z' : 'Ctrl+Z', on.onUndo, { disabled: !canUndo })}
        {button('redo', t('screenshot.tool.redo'), isMac ? '⌘⇧Z' : 'Ctrl+Shift+Z', on.onRedo, { disabled: !canRedo })}
        <hr />
        {button('download', t('screenshot.tool.download'), '', on.onDownload)}
        <hr />
        {button('close', t('screenshot.tool.cancel'), 'Esc', on.onCancel)}
        {button('check', t('screenshot.tool.confirm'), 'Enter', on.onConfirm)}
      </div>
      {activeTool && (
        <div>
          {COLORS.map((color) => (
            <button
              key={color}
              type="button"
              className="qv-annotation-color"
              aria-label={color}
              aria-pressed={color === style.color}
              style={{ background: color, color: colorLuminance(color) < 0.5 ? 'white' : 'black' }}
              // Keeps the focus in the text that is being written, which gets the new colour.
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => onStyleChange({ color })}
            >
              {color === style.color && <AppIcon name="check" size={12} strokeWidth={2.5} />}
            </button>
          ))}
          <hr />
          {activeTool === 'rect'
            ? select('thickness', t('screenshot.tool.rectangle'), THICKNESSES, 'px')
            : select('fontSize', t('screenshot.tool.text'), FONT_SIZES, '')}
        </div>
      )}
    </div>
  );
}
