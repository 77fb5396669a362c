import { useLocale } from '../../i18n/localeStore';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { PopoverMenuItem } from '../../kit/menus/PopoverMenuItem';
import { type ExportFormat, useExportStore } from '../export/exportStore';

const FORMATS: readonly {
  format: ExportFormat;
  label: 'web.rail.export_md' | 'web.rail.export_pdf' | 'web.rail.export_png';
}[] = [
  { format: 'md', label: 'web.rail.export_md' },
  { format: 'pdf', label: 'web.rail.export_pdf' },
  { format: 'png', label: 'web.rail.export_png' },
];

interface ExportMenuProps {
  anchorEl: HTMLElement;
  onClose: () => void;
  /** Called when the user has chosen a format, before the export starts. */
  onChosen: () => void;
}

export function ExportMenu({ anchorEl, onClose, onChosen }: ExportMenuProps) {
  const { t } = useLocale();
  const isExporting = useExportStore((state) => state.isExporting);
  return (
    <PopoverMenu
      anchorEl={anchorEl}
      placement="beside"
      minWidth={188}
      solid
      ariaLabel={t('web.rail.export')}
      onClose={onClose}
    >
      {FORMATS.map(({ format, label }) => (
        <PopoverMenuItem
          key={format}
          label={t(label)}
          hint={`.${format}`}
          disabled={isExporting && format !== 'md'}
          onClick={() => {
            onChosen();
            void useExportStore.getState().exportConversation(format);
          }}
        />
      ))}
    </PopoverMenu>
  );
}
