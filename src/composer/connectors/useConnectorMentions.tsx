import { useCallback, useState } from 'react';
import { ConnectorLogo } from '../../connectors/ConnectorLogo';
import { MAX_CONNECTOR_REFERENCES } from '../../foundation/messageParts/connectorReferences';
import type { ConnectorReference } from '../../foundation/records/connectorReference';
import { useLocale } from '../../i18n/localeStore';
import type { Composer, TypingList } from '../composerContext';
import type { ConnectorMentionQuery } from '../editor/detectConnectorMention';
import { HighlightedText } from '../suggestions/HighlightedText';
import { useSuggestionList } from '../suggestions/useSuggestionList';
import { type ConnectorMatch, rankConnectorMatches } from './rankConnectorMatches';
import { referenceTarget } from './useReferenceableApps';

/** An at sign in the text opens a list of the connected apps. */
export function useConnectorMentions({ card, editor, apps }: Composer) {
  const { t } = useLocale();
  const [mention, setMention] = useState<ConnectorMentionQuery | null>(null);
  const [references, setReferences] = useState<readonly ConnectorReference[]>([]);
  /** The position of the at sign whose list the user has closed. */
  const [closedAt, setClosedAt] = useState<number | null>(null);

  // A stable function, because the editor reports the mention again to each new listener.
  const onMention = useCallback((next: ConnectorMentionQuery | null) => {
    setMention(next);
    if (!next) setClosedAt(null);
  }, []);

  const isFull = references.length >= MAX_CONNECTOR_REFERENCES;
  const free = apps?.filter(({ id }) => !references.some(({ connectionId }) => connectionId === id)) ?? [];
  const wanted = mention?.from !== closedAt && !isFull ? mention : null;

  function suggest({ connection, nameIndices }: ConnectorMatch) {
    return {
      id: `qv-connector-mention-option-${encodeURIComponent(connection.id)}`,
      content: (
        <>
          <ConnectorLogo logoId={connection.connector_id} size={18} />
          <span className="qv-menu-item-label">
            <HighlightedText text={connection.display_name} indices={nameIndices} />
          </span>
          {connection.tool_count > 0 && (
            <span className="qv-menu-item-hint">{t('connectors.arm.tools', { count: connection.tool_count })}</span>
          )}
        </>
      ),
      onSelect() {
        editor.current?.insertConnectorReference(referenceTarget(connection), mention);
        editor.current?.focus();
      },
    };
  }

  const list = useSuggestionList({
    id: 'qv-connector-mention-listbox',
    label: t('connectors.reference.picker_title'),
    anchor: card.current,
    query: wanted && `${wanted.from}${wanted.expectedText}`,
    suggestions: wanted ? rankConnectorMatches(free, wanted.query).map(suggest) : [],
    onClose: () => setClosedAt(mention?.from ?? null),
  });
  return { ...list, onReferences: setReferences, onMention } satisfies TypingList & Record<string, unknown>;
}
