/*
 * Shows one artifact with its actions, tabs, content and figures. The live text, which may still
 * be streaming, feeds the tabs, the copy button, the download and the footer alike. A PDF goes
 * another way: it has no tabs, and its viewer takes the artifact's content as a URL. The chosen
 * tab and the line wrapping are local state, which starts afresh for another artifact because the
 * panel uses the artifact's id as key.
 */
import { useRef, useState } from 'react';
import type { OpenArtifact } from '../../chat/chatState';
import { useLocale } from '../../i18n/localeStore';
import type { LabelKey } from '../../i18n/translate';
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';
import { FileTypeBadge } from '../../kit/icons/FileTypeBadge';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { PopoverMenuItem } from '../../kit/menus/PopoverMenuItem';
import { SegmentedControl } from '../../kit/SegmentedControl';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { useDelayedTooltip } from '../../kit/tooltips/useDelayedTooltip';
import { useConversationAddresses } from '../../render/blocks/conversationAddresses';
import { useCopiedNotice } from '../../render/blocks/useCopiedNotice';
import { KnownAddressesContext } from '../../render/markdown/knownAddresses';
import { ArtifactDiffView } from './ArtifactDiffView';
import { ArtifactPreview } from './ArtifactPreview';
import { ArtifactSourceView } from './ArtifactSourceView';
import { artifactFileName, downloadArtifact } from './downloadArtifact';
import { PdfArtifactViewer } from './PdfArtifactViewer';
import { SidePanelBody } from './SidePanelBody';
import { useFollowText } from './useFollowText';
import { useLiveArtifact } from './useLiveArtifact';
import './ArtifactViewer.css';

type Tab = 'preview' | 'source' | 'diff';

/**
 * `satisfies` makes a tab without a label a type error, yet keeps the exact label keys.
 */
const TAB_LABELS = {
  preview: 'artifact.tab.preview',
  source: 'artifact.tab.source',
  diff: 'artifact.tab.diff',
} satisfies Record<Tab, LabelKey>;

/**
 * Types left out here get the 'file' icon, except 'pdf', which has a badge of its own.
 */
const TYPE_ICONS: Partial<Record<OpenArtifact['type'], AppIconName>> = {
  html: 'code',
  svg: 'image',
  mermaid: 'workflow',
};

interface ArtifactViewerProps {
  artifact: OpenArtifact;
  onClose: () => void;
}

export function ArtifactViewer({ artifact, onClose }: ArtifactViewerProps) {
  const { title, type, language, previousContent } = artifact;
  const { t, locale } = useLocale();
  const { text, isStreaming } = useLiveArtifact(artifact);
  const knownAddresses = useConversationAddresses(artifact.conversationId, artifact.messageId);
  const tabs = offeredTabs(artifact);
  // Chosen once, on mounting. Without a preview the last tab wins: ['source', 'diff'] opens the
  // diff, and ['source'] the source. For a PDF the list is empty, so `at(-1)` gives undefined and
  // none of the tab views is drawn.
  const [tab, setTab] = useState(() => (tabs.includes('preview') ? 'preview' : tabs.at(-1)));
  // Kept here because the menu in the header changes it and the source view in the body uses it.
  // It also survives a change of tab, which unmounts the source view.
  const [wrapsLines, setWrapsLines] = useState(false);
  const body = useFollowText(text, isStreaming);
  const titleTooltip = useDelayedTooltip(title, { whenCut: true });

  return (
    <>
      <header className="qv-side-panel-header">
        <ArtifactTypeIcon type={type} />
        <h2 className="qv-artifact-title qv-truncate" dir="auto" {...titleTooltip.triggerProps}>
          {title}
        </h2>
        {titleTooltip.element}
        <div className="qv-artifact-actions">
          {type !== 'pdf' && <CopyButton text={text} />}
          <ActionsMenu
            wrapsLines={type === 'pdf' ? undefined : wrapsLines}
            onToggleWrap={() => setWrapsLines(!wrapsLines)}
            onDownload={() => void downloadArtifact(artifact, text)}
          />
          <TooltipIconButton label={t('artifact.close_panel')} icon="close" onClick={onClose} />
        </div>
      </header>
      {tab && tabs.length > 1 && (
        <div className="qv-artifact-tabs">
          <SegmentedControl
            ariaLabel={title}
            segments={tabs.map((value) => ({ value, label: t(TAB_LABELS[value]) }))}
            value={tab}
            onChange={setTab}
          />
        </div>
      )}
      <SidePanelBody ref={body}>
        {type === 'pdf' && <PdfArtifactViewer url={artifact.content} fileName={artifactFileName(artifact)} />}
        {tab === 'preview' && (
          <KnownAddressesContext value={knownAddresses}>
            <ArtifactPreview type={type} title={title} text={text} isStreaming={isStreaming} />
          </KnownAddressesContext>
        )}
        {tab === 'source' && <ArtifactSourceView text={text} language={language} wrapsLines={wrapsLines} />}
        {tab === 'diff' && <ArtifactDiffView before={previousContent ?? ''} after={text} />}
      </SidePanelBody>
      <footer className="qv-artifact-footer">
        {type === 'pdf' ? (
          t('artifact.footer.pdf')
        ) : (
          <>
            <span className="qv-artifact-language">{language}</span>
            <span>{t('artifact.footer.lines', { count: text.split('\n').length.toLocaleString(locale) })}</span>
            <span>{t('artifact.footer.chars', { count: text.length.toLocaleString(locale) })}</span>
            {isStreaming && <span className="qv-artifact-streaming">{t('artifact.footer.streaming')}</span>}
          </>
        )}
      </footer>
    </>
  );
}

/**
 * The PDF case comes first, so the lookup below it never has to cover that type.
 */
function ArtifactTypeIcon({ type }: Pick<OpenArtifact, 'type'>) {
  if (type === 'pdf') return <FileTypeBadge fileName="" mimeType="application/pdf" size={16} />;
  return <AppIcon name={TYPE_ICONS[type] ?? 'file'} size={15} />;
}

/**
 * The order of the result is the order on screen. A Markdown document with an earlier version
 * gives preview, source and diff; one without gives preview and source. The tab bar needs at least
 * two, so an artifact with source alone shows no bar.
 */
function offeredTabs({ type, previousContent }: OpenArtifact): Tab[] {
  if (type === 'pdf') return [];
  // Has to agree with the cases of `ArtifactPreview`: a type listed only here would open on an
  // empty preview.
  const hasPreview = type === 'html' || type === 'svg' || type === 'markdown' || type === 'mermaid';
  // An empty earlier version counts as none, so a diff is not offered for it.
  return [...(hasPreview ? ['preview' as const] : []), 'source', ...(previousContent ? ['diff' as const] : [])];
}

/**
 * Copies the text of the latest render, so during streaming it takes what has arrived so far.
 */
function CopyButton({ text }: { text: string }) {
  const { t } = useLocale();
  const [isCopied, copy] = useCopiedNotice(2000);
  return (
    <TooltipIconButton
      label={t('artifact.copy_code')}
      icon={isCopied ? 'check' : 'copy'}
      className={isCopied ? 'qv-icon-button qv-artifact-copied' : undefined}
      onClick={() => void copy(text)}
    />
  );
}

interface ActionsMenuProps {
  /** Undefined if the artifact has no source. */
  wrapsLines: boolean | undefined;
  /**
   * Flips the value held by the viewer; the menu itself keeps no copy of it.
   */
  onToggleWrap: () => void;
  onDownload: () => void;
}

/**
 * `wrapsLines` has three states: true and false set the switch, and undefined removes it. That is
 * why the item is tied to a comparison with undefined, since a plain truth test would hide the
 * switch when wrapping is off.
 */
function ActionsMenu({ wrapsLines, onToggleWrap, onDownload }: ActionsMenuProps) {
  const { t } = useLocale();
  // The menu is positioned by this element. It is set by the time it is read, because the menu is
  // first rendered after a click on the button.
  const button = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <TooltipIconButton
        ref={button}
        label={t('artifact.more_actions')}
        icon="more"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      />
      {isOpen && (
        <PopoverMenu
          anchorEl={button.current}
          align="end"
          ariaLabel={t('artifact.more_actions')}
          onClose={() => setIsOpen(false)}
        >
          {wrapsLines !== undefined && (
            <PopoverMenuItem
              icon="lineWrap"
              label={t('artifact.line_wrap_toggle')}
              checked={wrapsLines}
              isSwitch
              onClick={onToggleWrap}
            />
          )}
          <PopoverMenuItem
            icon="download"
            label={t('artifact.download_file')}
            onClick={() => {
              // Closes the menu before the download starts, so it doesn't stay open while the file
              // is prepared.
              setIsOpen(false);
              onDownload();
            }}
          />
        </PopoverMenu>
      )}
    </>
  );
}
