import { type ReactNode, useRef, useState } from 'react';
import { showToast } from '../../foundation/toastStore';
import { Button } from '../Button';
import { ConfirmDialog } from '../dialogs/ConfirmDialog';
import { FormDialog } from '../dialogs/FormDialog';
import { AppIcon, type AppIconName } from '../icons/AppIcon';
import { APP_ICON_GLYPHS } from '../icons/appIconGlyphs';
import { FileTypeBadge } from '../icons/FileTypeBadge';
import { EmptyState } from '../lists/EmptyState';
import { LoadFailure } from '../lists/LoadFailure';
import { PopoverMenu } from '../menus/PopoverMenu';
import { PopoverMenuDivider } from '../menus/PopoverMenuDivider';
import { PopoverMenuItem } from '../menus/PopoverMenuItem';
import { Select } from '../menus/Select';
import { SearchField } from '../SearchField';
import { SegmentedControl } from '../SegmentedControl';
import { ToggleSwitch } from '../ToggleSwitch';
import { TypingDots } from '../TypingDots';
import { HelpTip } from '../tooltips/HelpTip';
import { TooltipIconButton } from '../tooltips/TooltipIconButton';
import './Gallery.css';

const THEMES = [
  { value: 'system', label: 'System', icon: 'monitor' },
  { value: 'light', label: 'Light', icon: 'sun' },
  { value: 'dark', label: 'Dark', icon: 'moon' },
] as const;

const LANGUAGES = [
  { value: 'system', label: 'System default', description: 'English', isApart: true },
  { value: 'de', label: 'Deutsch' },
  { value: 'fr', label: 'Français' },
] as const;

const FILES = ['report.pdf', 'letter.docx', 'data.csv', 'main.cpp', 'config.toml', 'photo.png', 'notes.md', 'song.mp3'];

/** Shows every piece of the kit in its states, for work on its design. */
export function Gallery() {
  return (
    <main className="Gallery">
      <h1 className="qv-visually-hidden">Interface kit</h1>
      <div>
        <Buttons />
        <Fields />
        <Choices />
      </div>
      <div>
        <Menu />
        <Dialogs />
        <Rows />
      </div>
      <div>
        <Waiting />
        <Files />
        <Group title="Nothing here">
          <EmptyState icon="star" title="No favorites yet" subtitle="Add valuable conversations for quick access">
            <Button icon="refresh">Try again</Button>
          </EmptyState>
          <LoadFailure text="Couldn't load your favorites." onRetry={() => showToast('Loading…')} />
        </Group>
      </div>
      <div>
        <Notices />
        <Group title="Icons">
          <div className="Gallery-icons">
            {Object.keys(APP_ICON_GLYPHS).map((name) => (
              <span key={name} title={name}>
                <AppIcon name={name as AppIconName} />
              </span>
            ))}
          </div>
        </Group>
      </div>
    </main>
  );
}

function Group({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section>
      <h2 className="qv-group-title">{title}</h2>
      {children}
    </section>
  );
}

function Buttons() {
  return (
    <Group title="Buttons">
      <div className="Gallery-line">
        <Button variant="primary">Save</Button>
        <Button variant="primary" disabled>
          Save
        </Button>
        <Button>Cancel</Button>
        <Button disabled>Cancel</Button>
      </div>
      <div className="Gallery-line">
        <Button variant="quiet" icon="refresh">
          Retry
        </Button>
        <Button variant="danger">Delete</Button>
        <Button variant="ink">Done</Button>
      </div>
      <div className="Gallery-line">
        <Button size="small" icon="copy">
          Copy
        </Button>
        <Button busy>Saving</Button>
        <button type="button" className="qv-link">
          Learn more
        </button>
      </div>
      <div className="Gallery-line">
        <TooltipIconButton label="Copy" icon="copy" />
        <TooltipIconButton label="More actions" icon="more" aria-pressed />
        <TooltipIconButton label="Share" icon="share" disabled />
        <button type="button" className="qv-chip" aria-pressed="true">
          <AppIcon name="globe" size={15} />
          Web search
        </button>
        <button type="button" className="qv-chip" aria-pressed="false">
          <AppIcon name="scale" size={15} />
          Committee
        </button>
      </div>
    </Group>
  );
}

function Fields() {
  const [search, setSearch] = useState('median');
  return (
    <Group title="Fields">
      <input className="qv-field" aria-label="Full name" placeholder="Full name" />
      <input
        className="qv-field"
        aria-label="E-mail"
        defaultValue="mara@"
        aria-invalid
        aria-describedby="email-error"
      />
      <p id="email-error" className="qv-field-error">
        Enter a complete e-mail address.
      </p>
      <SearchField value={search} onChange={setSearch} placeholder="Search" />
    </Group>
  );
}

function Choices() {
  const [isOn, setIsOn] = useState(true);
  const [theme, setTheme] = useState<'system' | 'light' | 'dark'>('light');
  const [language, setLanguage] = useState<(typeof LANGUAGES)[number]['value']>('de');
  return (
    <Group title="Choices">
      <div className="Gallery-line">
        <ToggleSwitch ariaLabel="Off" checked={!isOn} onChange={(next) => setIsOn(!next)} />
        <ToggleSwitch ariaLabel="On" checked={isOn} onChange={setIsOn} />
        <ToggleSwitch ariaLabel="Not available" checked disabled onChange={setIsOn} />
        <input type="checkbox" className="qv-checkbox" aria-label="Images" />
        <input type="checkbox" className="qv-checkbox" aria-label="Files" defaultChecked />
        <input type="radio" name="sidebar" className="qv-radio" aria-label="Attached" />
        <input type="radio" name="sidebar" className="qv-radio" aria-label="Floating" defaultChecked />
      </div>
      <div className="Gallery-line">
        <SegmentedControl ariaLabel="Theme" segments={THEMES} value={theme} onChange={setTheme} />
        <Select
          ariaLabel="Language"
          icon="globe"
          menuWidth={210}
          options={LANGUAGES}
          value={language}
          onChange={setLanguage}
        />
      </div>
      <input type="range" className="qv-slider" aria-label="Message font size" min={12} max={20} defaultValue={16} />
    </Group>
  );
}

function Menu() {
  const [isOpen, setIsOpen] = useState(false);
  const trigger = useRef<HTMLButtonElement>(null);
  return (
    <Group title="Menu">
      <div role="menu" aria-label="Conversation" className="qv-menu">
        <MenuRows />
      </div>
      <div className="Gallery-line">
        <Button ref={trigger} aria-haspopup="menu" aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
          Open menu
        </Button>
      </div>
      {isOpen && (
        <PopoverMenu anchorEl={trigger.current} ariaLabel="Conversation" onClose={() => setIsOpen(false)}>
          <MenuRows />
        </PopoverMenu>
      )}
    </Group>
  );
}

function MenuRows() {
  return (
    <>
      <PopoverMenuItem icon="pin" label="Pin to top" checked isSwitch />
      <PopoverMenuItem icon="edit" label="Rename" hint="F2" />
      <PopoverMenuItem icon="export" label="Export" hasSubmenu />
      <PopoverMenuItem icon="archive" label="Archive" disabled />
      <PopoverMenuDivider />
      <PopoverMenuItem icon="trash" label="Delete" danger />
    </>
  );
}

function Dialogs() {
  const [isOpen, setIsOpen] = useState(false);
  const [isFormOpen, setIsFormOpen] = useState(false);
  const close = () => setIsOpen(false);
  return (
    <Group title="Dialog, toast, tips">
      <div className="Gallery-line">
        <Button onClick={() => setIsOpen(true)}>Sign out</Button>
        <Button onClick={() => setIsFormOpen(true)}>New notebook</Button>
        <Button onClick={() => showToast('Copied to clipboard')}>Toast</Button>
        <Button onClick={() => showToast('Export failed', 'error', { action: { label: 'Retry', onClick: () => {} } })}>
          Toast with action
        </Button>
        <HelpTip tip="Set the tone, level of detail, or format for replies in this conversation." />
      </div>
      <ConfirmDialog
        isOpen={isOpen}
        title="Sign Out"
        message="Are you sure you want to sign out? You'll need to sign in again to access your account."
        confirmLabel="Sign Out"
        cancelLabel="Cancel"
        danger
        onConfirm={close}
        onCancel={close}
      />
      {isFormOpen && <NewNotebook onClose={() => setIsFormOpen(false)} />}
    </Group>
  );
}

function NewNotebook({ onClose }: { onClose: () => void }) {
  const [title, setTitle] = useState('');
  const [language, setLanguage] = useState<(typeof LANGUAGES)[number]['value']>('de');
  return (
    <FormDialog
      step="Step 1 of 2"
      title="New notebook"
      message="A place for sources and the chats about them."
      fault={title === 'Thesis' ? 'This name is taken.' : ''}
      submitLabel="Create"
      busyLabel="Creating…"
      canSubmit={title !== ''}
      onSubmit={() => new Promise<boolean>((resolve) => setTimeout(resolve, 2_000, title !== 'Thesis'))}
      startAction={<Button variant="quiet">Back</Button>}
      onClose={onClose}
    >
      <label>
        <span className="qv-field-label">Title</span>
        <input className="qv-field" value={title} onChange={(event) => setTitle(event.target.value)} />
      </label>
      <div>
        <span className="qv-field-label">Language</span>
        <Select ariaLabel="Language" options={LANGUAGES} value={language} onChange={setLanguage} />
      </div>
    </FormDialog>
  );
}

function Rows() {
  return (
    <Group title="Sidebar rows">
      <div className="Gallery-sidebar">
        <button type="button" className="qv-nav-row">
          <AppIcon name="compose" size={16} />
          New
        </button>
        <button type="button" className="qv-nav-row" aria-current="page">
          <AppIcon name="chat" size={15} />
          <span className="qv-truncate">Median vs. mean for skewed data</span>
        </button>
        <button type="button" className="qv-nav-row">
          <AppIcon name="chat" size={15} />
          <span className="qv-truncate">Refactor the import script</span>
          <span className="qv-unread-dot" />
        </button>
      </div>
    </Group>
  );
}

function Waiting() {
  return (
    <Group title="Work in progress">
      <div className="Gallery-line">
        <TypingDots ariaLabel="Waiting for a response…" motion="pulse" size={3} />
        <TypingDots />
        <AppIcon name="loading" className="qv-spin" />
        <span className="shimmer">Thinking…</span>
      </div>
      <div className="qv-skeleton" style={{ width: '82%' }} />
      <div className="qv-skeleton" style={{ width: '58%' }} />
    </Group>
  );
}

function Files() {
  return (
    <Group title="Files">
      <div className="Gallery-line">
        {FILES.map((fileName) => (
          <FileTypeBadge key={fileName} fileName={fileName} mimeType={fileName.endsWith('png') ? 'image/png' : ''} />
        ))}
      </div>
    </Group>
  );
}

function Notices() {
  return (
    <Group title="Notices">
      <p className="qv-notice">
        <AppIcon name="info" />
        <span>
          Large files take a moment to prepare. <a href="#files">About large files</a>
        </span>
      </p>
      <p className="qv-notice qv-notice--warning">
        <AppIcon name="warning" />
        Storage is almost full.
      </p>
      <p className="qv-notice qv-notice--danger">
        <AppIcon name="error" />
        Couldn't verify this key.
      </p>
      <p className="qv-notice qv-notice--success">
        <AppIcon name="check" />
        Connected.
      </p>
      <p className="qv-notice qv-notice--anonymous">
        <AppIcon name="hatGlasses" />
        This chat won't be saved to your history.
      </p>
      <div className="Gallery-line">
        <span className="qv-badge">Max</span>
        <span className="qv-keys">Ctrl + K</span>
      </div>
    </Group>
  );
}
