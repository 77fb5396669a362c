import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { HighlightedText } from '../suggestions/HighlightedText';
import type { RankedCommand } from './rankSlashCommands';
import './SlashCommandRow.css';

/** The content of a row in the list of slash commands. */
export function SlashCommandRow({ entry: { command, labelIndices, nameIndices } }: { entry: RankedCommand }) {
  const { t } = useLocale();
  return (
    <>
      <AppIcon name={command.icon} size={15} />
      <span className="qv-menu-item-label">
        <HighlightedText text={t(command.labelKey)} indices={labelIndices} />
      </span>
      {command.getActive?.() && <AppIcon name="check" size={14} className="qv-menu-item-check" />}
      <span className="qv-slash-name">
        /<HighlightedText text={command.name} indices={nameIndices} />
      </span>
    </>
  );
}
