import { useCallback, useEffect, useRef, useState } from 'react';
import { ConnectorLogo } from '../../connectors/ConnectorLogo';
import { MAX_CONNECTOR_REFERENCES } from '../../foundation/connectorReferences';
import type { ConnectorReference } from '../../foundation/records/connectorReference';
import { useLocale } from '../../i18n/localeStore';
import { nextRow } from '../../shell/kit/useFloatingMenu';
import type { Composer, TypingList } from '../composerContext';
import type { ConnectorMentionQuery } from '../editor/detectConnectorMention';
import { HighlightedText } from '../toolbar/HighlightedText';
import { SuggestionPopover } from '../toolbar/SuggestionPopover';
import { type ConnectorMatch, rankConnectorMatches } from './rankConnectorMatches';
import { referenceTarget } from './useReferenceableApps';

const LIST_ID = 'qv-connector-mention-listbox';
const optionId = ({ connection }: ConnectorMatch) => `qv-connector-mention-option-${encodeURIComponent(connection.id)}`;

/** An at sign in the text opens a list of the connected apps. */
export function useConnectorMentions({ card, editor, apps }: Composer) {
  const [mention, setMention] = useState<ConnectorMentionQuery | null>(null);
  const [references, setReferences] = useState<readonly ConnectorReference[]>([]);
  const [highlightIndex, setHighlightIndex] = useState(0);
  /** Where the at sign stands whose list the user has closed. */
  const [closedAt, setClosedAt] = useState<number | null>(null);

  // The editor reports the mention again to each new listener, so it must stay the same one.
  const onMention = useCallback((next: ConnectorMentionQuery | null) => {
    setMention(next);
    setHighlightIndex(0);
    if (!next) setClosedAt(null);
  }, []);

  const isFull = references.length >= MAX_CONNECTOR_REFERENCES;
  const free = apps?.filter(({ id }) => !references.some(({ connectionId }) => connectionId === id)) ?? [];
  const isWanted = mention !== null && mention.from !== closedAt && !isFull;
  const matches = isWanted ? rankConnectorMatches(free, mention.query) : [];
  const isOpen = matches.length > 0;
  const highlighted = matches[highlightIndex] ?? matches[0];
  const close = () => setClosedAt(mention?.from ?? null);

  function insert({ connection }: ConnectorMatch) {
    editor.current?.insertConnectorReference(referenceTarget(connection), mention);
    editor.current?.focus();
  }

  function handleKey(event: KeyboardEvent): boolean {
    if (!isOpen || !highlighted) return false;
    const next = event.key.startsWith('Arrow') ? nextRow(event.key, highlightIndex, matches.length) : null;
    if (next !== null) setHighlightIndex(next);
    else if ((event.key === 'Enter' || event.key === 'Tab') && !event.shiftKey) insert(highlighted);
    else if (event.key === 'Escape') close();
    else return false;
    event.preventDefault();
    return true;
  }

  const element = isOpen && card.current && (
    <MentionList
      key="apps"
      matches={matches}
      highlighted={highlighted}
      anchor={card.current}
      onSelect={insert}
      onHighlight={setHighlightIndex}
      onClose={close}
    />
  );
  return {
    element,
    handleKey,
    listed: isOpen && highlighted ? { listId: LIST_ID, rowId: optionId(highlighted) } : undefined,
    isOpen,
    onReferences: setReferences,
    onMention,
  } satisfies TypingList & Record<string, unknown>;
}

interface MentionListProps {
  matches: readonly ConnectorMatch[];
  highlighted: ConnectorMatch | undefined;
  anchor: HTMLElement;
  onSelect: (match: ConnectorMatch) => void;
  onHighlight: (index: number) => void;
  onClose: () => void;
}

function MentionList({ matches, highlighted, anchor, onSelect, onHighlight, onClose }: MentionListProps) {
  const { t } = useLocale();
  const row = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the highlighted row is the one to show
  useEffect(() => row.current?.scrollIntoView({ block: 'nearest' }), [highlighted?.connection.id]);
  return (
    <SuggestionPopover anchor={anchor} onClose={onClose}>
      <div id={LIST_ID} role="listbox" aria-label={t('connectors.reference.picker_title')}>
        {matches.map((match, index) => {
          const { connection, nameIndices } = match;
          const isHighlighted = match === highlighted;
          return (
            // biome-ignore lint/a11y/useKeyWithClickEvents: the keys are handled in the text, which keeps the focus
            <div
              key={connection.id}
              ref={isHighlighted ? row : undefined}
              id={optionId(match)}
              role="option"
              aria-selected={isHighlighted}
              tabIndex={-1}
              className={isHighlighted ? 'qv-menu-item is-highlighted' : 'qv-menu-item'}
              onMouseDown={(event) => event.preventDefault()}
              onMouseMove={() => onHighlight(index)}
              onClick={() => onSelect(match)}
            >
              <ConnectorLogo logoId={connection.connector_id} size={18} />
              <span className="qv-menu-item-label">
                <HighlightedText text={connection.display_name} indices={nameIndices} />
              </span>
              {connection.tool_count > 0 && (
                <span className="qv-menu-item-hint">{t('connectors.arm.tools', { count: connection.tool_count })}</span>
              )}
            </div>
          );
        })}
      </div>
    </SuggestionPopover>
  );
}
