import { splitByConnectorReferences } from '../foundation/messageParts/connectorReferences';
import type { ConnectorReference } from '../foundation/records/connectorReference';
import { useLocale } from '../i18n/localeStore';
import { PlainText } from '../kit/PlainText';
import { TooltipButton } from '../kit/tooltips/TooltipButton';
import { ConnectorLogo } from './ConnectorLogo';
import './ConnectorReferenceText.css';
import { openConnectorDetails } from './openConnectorDetails';

interface ConnectorReferenceTextProps {
  content: string;
  references: readonly ConnectorReference[] | null;
}

/** The text of a sent message. Its mentions of connectors open their details. */
export function ConnectorReferenceText({ content, references }: ConnectorReferenceTextProps) {
  const { t } = useLocale();
  return splitByConnectorReferences(content, references).map((segment, index) => {
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one text never change places
    if (segment.type === 'text') return <PlainText key={index} text={segment.text} />;
    const { refId, connectorId, displayName: name } = segment.reference;
    return (
      <TooltipButton
        key={refId}
        role="link"
        className="qv-connector-reference-link"
        aria-label={t('connectors.reference.sent_label', { name })}
        tooltip={t('connectors.reference.open_details', { name })}
        onClick={() => openConnectorDetails(segment.reference)}
      >
        <span className="qv-connector-reference-link__logo" aria-hidden="true">
          <ConnectorLogo logoId={connectorId} size={14} />
        </span>
        {name}
      </TooltipButton>
    );
  });
}
