import { type CSSProperties, useContext, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import { useLocale } from '../../i18n/localeStore';
import { copyAsMarkdown } from './copy/copyAsMarkdown';
import { KnownAddressesContext } from './knownAddresses';
import { completeMarkdownOptions, type MarkdownSettings } from './markdownOptions';
import { useMathTypesetterReady } from './mathTypesetter';
import { renderMarkdownDocument } from './renderMarkdown';
import { NOTHING_SHOWN, showMarkdown } from './showMarkdown';
import { reserveHeight, skipDistantBlocks } from './skipDistantBlocks';
import { useGradualText } from './useGradualText';
import { useMarkdownButtons } from './useMarkdownButtons';

interface MarkdownContentProps {
  content: string;
  className?: string;
  /** In pixels; the settings font size when missing. */
  fontSize?: number;
  /** "soft" while the text still grows: new words fade in. */
  streamingEffect?: 'soft';
  /** The text ended in the middle, and keeps the look that it had. */
  isCutOff?: boolean;
  allowRemoteImages?: boolean;
  allowRemoteLinkIcons?: boolean;
  allowLocalImages?: boolean;
  unwrapOuterMarkdownFence?: boolean;
  /** "portable": code has only the buttons that need no reply around it. */
  codeActions?: 'full' | 'portable';
  artifactCards?: boolean;
  artifactStreaming?: boolean;
  fenceIndexBase?: number;
  /** A very long text appears portion by portion. Whoever takes a picture of it or prints it needs it at once. */
  isGradual?: boolean;
}

/** Shows a Markdown text. Elements of what is already settled stay while the text grows. */
export function MarkdownContent(props: MarkdownContentProps) {
  const { content, className, fontSize, streamingEffect, codeActions = 'full', isGradual = false } = props;
  const settingsFontSize = useAppSettingsStore((state) => state.fontSize);
  const [shownImages, setShownImages] = useState<readonly string[]>([]);
  const settings = useMarkdownSettings(props, shownImages);
  const { handlers, blocks } = useMarkdownButtons(codeActions, (image) => setShownImages([...shownImages, image]));
  const container = useRef<HTMLDivElement>(null);
  const shown = useRef(NOTHING_SHOWN);
  const isGrowing = streamingEffect === 'soft';

  const portion = useGradualText(content, isGradual, () => shown.current.document?.isInCode ?? false);
  const markdown = useMemo(
    () => renderMarkdownDocument(portion, settings, shown.current.document),
    [portion, settings],
  );

  useLayoutEffect(() => {
    if (!container.current) return;
    skipDistantBlocks(container.current, markdown);
    const isLong = container.current.matches('.md-long');
    shown.current = showMarkdown(container.current, markdown, shown.current, {
      fadesIn: isGrowing,
      now: performance.now(),
      prepare(element) {
        blocks.restore(element);
        if (isLong) reserveHeight(element);
      },
    });
    if (isGrowing) blocks.followNewest(container.current);
    else blocks.endFollowing();
  }, [markdown, isGrowing, blocks]);

  return (
    <div
      ref={container}
      className={`md-content reading-surface selectable ${className ?? ''}`.trimEnd()}
      style={{ '--md-font-size': `${fontSize ?? settingsFontSize}px` } as CSSProperties}
      aria-busy={portion.length < content.length || undefined}
      onErrorCapture={hideBrokenFavicon}
      onCopy={copyAsMarkdown}
      {...handlers}
    />
  );
}

function useMarkdownSettings(props: MarkdownContentProps, shownImages: readonly string[]): MarkdownSettings {
  const { allowRemoteImages, allowRemoteLinkIcons, allowLocalImages, unwrapOuterMarkdownFence } = props;
  const { codeActions, artifactCards, fenceIndexBase } = props;
  const { streamingEffect, isCutOff = false, artifactStreaming = false } = props;
  const { t, locale } = useLocale();
  const isMathReady = useMathTypesetterReady();
  const known = useContext(KnownAddressesContext);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the texts follow the language, and formulas look different once they can be typeset
  const settings = useMemo(
    () =>
      completeMarkdownOptions({
        allowRemoteImages,
        allowRemoteLinkIcons,
        knownAddresses: { ...known, has: (url) => shownImages.includes(url) || known.has(url) },
        allowLocalImages,
        unwrapOuterMarkdownFence,
        codeActions,
        artifactCards,
        fenceIndexBase,
        richLinks: true,
        codeLabels: {
          copy: t('chat.action.copy'),
          open: t('artifact.code.open'),
          openInPanel: t('artifact.inline.open_panel'),
          openInSidePanel: t('artifact.code.open_side_panel'),
          download: t('artifact.code.download'),
          lineCountTemplate: t('community.code.lines', { count: '__COUNT__' }),
          showAllTemplate: t('community.code.show_all', { count: '__COUNT__' }),
        },
        artifactLabels: {
          generating: t('artifact.card.generating'),
          clickToOpen: t('artifact.card.click_to_open'),
          untitled: t('artifact.card.untitled'),
          oneLine: t('community.code.lines', { count: 1 }),
        },
        tableRegionLabel: t('chat.markdown.table.region_label'),
      }),
    [
      allowRemoteImages,
      allowRemoteLinkIcons,
      allowLocalImages,
      unwrapOuterMarkdownFence,
      codeActions,
      artifactCards,
      fenceIndexBase,
      known,
      shownImages,
      locale,
      isMathReady,
    ],
  );
  // What is settled looks the same when the text has ended, and is not read again.
  return useMemo(
    () => ({ ...settings, deferTrailingBareLinks: streamingEffect === 'soft', isCutOff, artifactStreaming }),
    [settings, streamingEffect, isCutOff, artifactStreaming],
  );
}

/** The globe behind it shows then. */
function hideBrokenFavicon({ target }: { target: EventTarget }): void {
  if (!(target instanceof HTMLImageElement) || !target.matches('[data-md-link-favicon]')) return;
  target.hidden = true;
  target.removeAttribute('src');
}
