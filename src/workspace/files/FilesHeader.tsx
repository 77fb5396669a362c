/*
 * Renders the title, search, upload menu, type tabs, filter menu and view switch above the file
 * library. The filter lives in the shared library store: the tabs, the search field and the filter
 * menu each write their own part of it through setFilter. The tabs and the filter menu both edit
 * the same kind, so a choice in one shows up in the other. The view and the upload aren't in the
 * store but are passed in by the parent.
 */
import { useEffect, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import type { LabelKey } from '../../i18n/translate';
import { Button } from '../../kit/Button';
import { AppIcon } from '../../kit/icons/AppIcon';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { PopoverMenuDivider } from '../../kit/menus/PopoverMenuDivider';
import { PopoverMenuItem } from '../../kit/menus/PopoverMenuItem';
import { useMenuButton } from '../../kit/menus/useMenuButton';
import { SearchField } from '../../kit/SearchField';
import { SegmentedControl } from '../../kit/SegmentedControl';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { type LibraryFilter, useFileLibraryStore } from '../../library/fileLibraryStore';
import type { FilesView } from './filesView';

/**
 * How long the text has to stay unchanged before it becomes the query.
 */
const FILES_SEARCH_DEBOUNCE_MS = 300;

/**
 * The values are compared with the store's origin to set the check mark, and are passed to
 * setFilter as they are.
 */
const SOURCES: readonly { value: LibraryFilter['origin']; label: LabelKey }[] = [
  { value: 'all', label: 'chat.files.source_all' },
  { value: 'uploaded', label: 'chat.files.source_uploaded' },
  { value: 'generated', label: 'chat.files.source_generated' },
];
/**
 * Finer than the tabs, which also have a 'file' kind that isn't listed here. While that tab is
 * chosen, no type in the menu is checked.
 */
const TYPES: readonly { value: LibraryFilter['kind']; label: LabelKey }[] = [
  { value: 'all', label: 'chat.files.type_all' },
  { value: 'image', label: 'chat.files.type_images' },
  { value: 'document', label: 'chat.files.type_documents' },
  { value: 'spreadsheet', label: 'chat.files.type_spreadsheets' },
  { value: 'presentation', label: 'chat.files.type_presentations' },
  { value: 'pdf', label: 'chat.files.type_pdf' },
];

/**
 * The parent owns the view and the file input, so the header only reports what was chosen.
 */
interface FilesHeaderProps {
  view: FilesView;
  onView: (view: FilesView) => void;
  onUpload: () => void;
}

export function FilesHeader({ view, onView, onUpload }: FilesHeaderProps) {
  const { t } = useLocale();
  // The tabs know three values, so a finer kind from the filter menu is shown under 'file'. For
  // example, 'pdf' selects the 'file' tab, while 'all' and 'image' select their own.
  const kind = useFileLibraryStore((state) => state.filter.kind);
  // Read without subscribing, because only the action is needed here, not the changing state.
  const { setFilter } = useFileLibraryStore.getState();
  return (
    <header className="qv-page-header">
      <div className="qv-page-bar">
        <h1 className="qv-page-title">{t('chat.files.title')}</h1>
        <FilesSearchField />
        <FilesNewButton onUpload={onUpload} />
      </div>
      <div className="qv-page-bar">
        <SegmentedControl
          ariaLabel={t('chat.files.filter_type')}
          value={kind === 'all' || kind === 'image' ? kind : 'file'}
          onChange={(next) => setFilter({ kind: next })}
          segments={[
            { value: 'all', label: t('chat.files.tab_all') },
            { value: 'image', label: t('chat.files.tab_images') },
            { value: 'file', label: t('chat.files.tab_files') },
          ]}
        />
        <span className="qv-page-space" />
        <FilesFilterButton />
        <SegmentedControl
          ariaLabel={t('chat.files.view_grid')}
          value={view}
          onChange={onView}
          segments={[
            { value: 'grid', icon: 'grid', label: t('chat.files.view_grid') },
            { value: 'list', icon: 'list', label: t('chat.files.view_list') },
          ]}
        />
      </div>
    </header>
  );
}

function FilesSearchField() {
  const { t } = useLocale();
  // Starts with the query in the store, so the field matches the current filter when the page is
  // opened again. Later changes of the store's query aren't copied back into the field.
  const [text, setText] = useState(() => useFileLibraryStore.getState().filter.query);
  // Each change of the text cancels the timer of the previous one. If "c", "ca" and "cat" are
  // typed 100 ms apart, only "cat" is sent, 300 ms after the last key. The effect also runs on
  // mount, so the initial text is sent once without typing.
  useEffect(() => {
    const search = () => void useFileLibraryStore.getState().setFilter({ query: text.trim() });
    const timer = setTimeout(search, FILES_SEARCH_DEBOUNCE_MS);
    // Also runs on unmount, so a search that is still waiting is dropped when the user leaves.
    return () => clearTimeout(timer);
  }, [text]);
  return (
    <SearchField
      className="qv-files-search"
      value={text}
      onChange={setText}
      placeholder={t('chat.files.search_placeholder')}
    />
  );
}

function FilesNewButton({ onUpload }: { onUpload: () => void }) {
  const { t } = useLocale();
  // Comes from the store, so the button looks busy for uploads started elsewhere on the page too.
  const isUploading = useFileLibraryStore((state) => state.uploading);
  const { anchor, close, menuButton } = useMenuButton();
  return (
    <>
      <Button variant="primary" icon="plus" busy={isUploading} className="qv-files-new" {...menuButton}>
        {isUploading ? t('chat.files.uploading') : t('chat.files.new')}
        {!isUploading && <AppIcon name="chevronDown" size={13} />}
      </Button>
      {anchor && (
        <PopoverMenu anchorEl={anchor} align="end" onClose={close}>
          <PopoverMenuItem
            icon="upload"
            label={t('chat.files.upload_files')}
            onClick={() => {
              // The menu is closed first, since it would otherwise stay open behind the file
              // dialog of the system.
              close();
              onUpload();
            }}
          />
        </PopoverMenu>
      )}
    </>
  );
}

function FilesFilterButton() {
  const { t } = useLocale();
  const { kind, origin } = useFileLibraryStore((state) => state.filter);
  const { setFilter } = useFileLibraryStore.getState();
  const { anchor, close, menuButton } = useMenuButton();
  // Highlights the button only for choices that the tabs can't show: any source other than 'all',
  // or a finer type. With origin 'all', the kind 'image' leaves it plain, but 'pdf' makes it
  // active.
  const isActive = origin !== 'all' || !['all', 'image', 'file'].includes(kind);
  return (
    <>
      <TooltipIconButton
        label={t('chat.files.filter')}
        icon="filter"
        className={isActive ? 'qv-icon-button qv-files-filter is-active' : 'qv-icon-button qv-files-filter'}
        {...menuButton}
      />
      {anchor && (
        <PopoverMenu anchorEl={anchor} align="end" minWidth={196} ariaLabel={t('chat.files.filter')} onClose={close}>
          <p className="qv-menu-heading">{t('chat.files.filter_source')}</p>
          {SOURCES.map(({ value, label }) => (
            <PopoverMenuItem
              key={value}
              label={t(label)}
              checked={origin === value}
              onClick={() => setFilter({ origin: value })}
            />
          ))}
          <PopoverMenuDivider />
          <p className="qv-menu-heading">{t('chat.files.filter_type')}</p>
          {TYPES.map(({ value, label }) => (
            <PopoverMenuItem
              key={value}
              label={t(label)}
              checked={kind === value}
              onClick={() => setFilter({ kind: value })}
            />
          ))}
        </PopoverMenu>
      )}
    </>
  );
}
