/*
 * Draws the list of slash commands in a popover, either under group headings or as one plain list.
 * It holds no selection of its own: the parent passes the highlighted index, and the rows report
 * mouse moves and clicks back to it. Both layouts use the same row function and number their rows
 * by the position on screen, which ties the highlight, the element ids and the description in the
 * footer together.
 */
import { Fragment, useEffect, useRef } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../shell/kit/AppIcon';
import { HighlightedText } from './HighlightedText';
import type { CommandGroup, RankedCommand } from './rankSlashCommands';
import { SuggestionPopover } from './SuggestionPopover';
import './SlashCommandPalette.css';

interface SlashCommandPaletteProps {
  /** Of the list; its rows have the same with their index behind it. */
  id: string;
  /**
   * Null gives a list without headings. Otherwise the items of the groups, read in order, must
   * match `flat`, because the rows are numbered by counting through the groups while the
   * description is looked up in `flat`.
   */
  groups: readonly CommandGroup[] | null;
  /** Every row in the order on screen, whether there are groups or not. */
  flat: readonly RankedCommand[];
  /** The composer's card. */
  anchor: HTMLElement;
  /**
   * A position in `flat`, not within a group. An index beyond the list highlights no row and
   * leaves the footer empty.
   */
  highlightIndex: number;
  onSelect: (entry: RankedCommand) => void;
  onHighlightChange: (index: number) => void;
  onClose: () => void;
}

export function SlashCommandPalette({
  id,
  groups,
  flat,
  anchor,
  highlightIndex,
  onSelect,
  onHighlightChange,
  onClose,
}: SlashCommandPaletteProps) {
  const { t } = useLocale();
  const highlighted = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the row of the new index is the one to show
  useEffect(() => {
    // With 'nearest' a row that is already in full view does not move the list.
    highlighted.current?.scrollIntoView({ block: 'nearest' });
  }, [highlightIndex]);

  if (flat.length === 0) {
    return (
      <SuggestionPopover anchor={anchor} onClose={onClose}>
        <p className="qv-slash-empty">{t('slash.no_results')}</p>
      </SuggestionPopover>
    );
  }

  const description = flat[highlightIndex]?.command.descriptionKey;
  // Preventing the default of the mouse down keeps the focus in the text, as a row with a
  // `tabIndex` would otherwise take it. The check in the move handler avoids a report for every
  // move within the highlighted row.
  const row = (entry: RankedCommand, index: number) => (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keys are handled in the text, which keeps the focus
    <div
      key={index}
      ref={index === highlightIndex ? highlighted : undefined}
      id={`${id}-${index}`}
      role="option"
      aria-checked={entry.command.getActive?.()}
      aria-selected={index === highlightIndex}
      tabIndex={-1}
      className={index === highlightIndex ? 'qv-menu-item is-highlighted' : 'qv-menu-item'}
      onMouseDown={(event) => event.preventDefault()}
      onMouseMove={() => index !== highlightIndex && onHighlightChange(index)}
      onClick={() => onSelect(entry)}
    >
      <AppIcon name={entry.command.icon} size={15} />
      <span className="qv-menu-item-label">
        <HighlightedText text={t(entry.command.labelKey)} indices={entry.labelIndices} />
      </span>
      {entry.command.getActive?.() && <AppIcon name="check" size={14} className="qv-menu-item-check" />}
      <span className="qv-slash-name">
        /<HighlightedText text={entry.command.name} indices={entry.nameIndices} />
      </span>
    </div>
  );

  // Starts at 0 on each render and runs on across the groups. With groups of 2 and 3 items, the
  // second group's rows get the indexes 2 to 4, the same as in `flat`.
  let rowCount = 0;
  return (
    <SuggestionPopover
      anchor={anchor}
      onClose={onClose}
      footer={
        <p className="qv-slash-description qv-truncate" role="status">
          {description && t(description)}
        </p>
      }
    >
      <div id={id} role="listbox" aria-label={t('slash.category.commands')}>
        {groups
          ? groups.map(({ titleKey, items }, groupIndex) => (
              <Fragment key={titleKey}>
                {groupIndex > 0 && <div className="qv-menu-divider" />}
                <div className="qv-menu-heading">{t(titleKey)}</div>
                {items.map((entry) => row(entry, rowCount++))}
              </Fragment>
            ))
          : flat.map(row)}
      </div>
    </SuggestionPopover>
  );
}
