import { type CSSProperties, type MouseEvent, useLayoutEffect, useMemo, useRef } from 'react';
import { useAppSettingsStore } from '../../foundation/appSettingsStore';
import { useLocale } from '../../i18n/localeStore';
import { collapseCodeBlock, copyCodeBlock, expandCodeBlock } from './codeBlockControls';
import { completeMarkdownOptions, type MarkdownSettings } from './markdownOptions';
import { useMathTypesetterReady } from './mathTypesetter';
import { renderMarkdownDocument } from './renderMarkdown';
import { NOTHING_SHOWN, showMarkdown } from './showMarkdown';

export interface MarkdownContentProps {
  content: string;
  className?: string;
  /** In pixels; the settings font size when missing. */
  fontSize?: number;
  /** "soft" while the text still grows: new words fade in. */
  streamingEffect?: 'soft';
  allowRemoteImages?: boolean;
  allowRemoteLinkIcons?: boolean;
  allowLocalImages?: boolean;
  unwrapOuterMarkdownFence?: boolean;
  /** "portable": this view answers the code buttons itself. */
  codeActions?: 'full' | 'portable';
  artifactCards?: boolean;
  artifactStreaming?: boolean;
  fenceIndexBase?: number;
}

/** Shows a Markdown text. Elements of what is already settled stay while the text grows. */
export function MarkdownContent(props: MarkdownContentProps) {
  const { content, className, fontSize, streamingEffect, codeActions } = props;
  const settingsFontSize = useAppSettingsStore((state) => state.fontSize);
  const settings = useMarkdownSettings(props);
  const container = useRef<HTMLDivElement>(null);
  const shown = useRef(NOTHING_SHOWN);

  const markdown = useMemo(
    () => renderMarkdownDocument(content, settings, shown.current.document),
    [content, settings],
  );

  useLayoutEffect(() => {
    if (!container.current) return;
    shown.current = showMarkdown(
      container.current,
      markdown,
      shown.current,
      streamingEffect === 'soft',
      performance.now(),
    );
  }, [markdown, streamingEffect]);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the buttons are inside, in the rendered HTML
    <div
      ref={container}
      className={`md-content reading-surface selectable ${className ?? ''}`.trimEnd()}
      style={{ '--md-font-size': `${fontSize ?? settingsFontSize}px` } as CSSProperties}
      onMouseDown={codeActions === 'portable' ? answerCodeButton : undefined}
      onErrorCapture={hideBrokenFavicon}
    />
  );
}

function useMarkdownSettings(props: MarkdownContentProps): MarkdownSettings {
  const { allowRemoteImages, allowRemoteLinkIcons, allowLocalImages, unwrapOuterMarkdownFence } = props;
  const { streamingEffect, codeActions, artifactCards, artifactStreaming, fenceIndexBase } = props;
  const { t, locale } = useLocale();
  const isMathReady = useMathTypesetterReady();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the texts follow the language, and formulas look different once they can be typeset
  return useMemo(
    () =>
      completeMarkdownOptions({
        allowRemoteImages,
        allowRemoteLinkIcons,
        allowLocalImages,
        unwrapOuterMarkdownFence,
        codeActions,
        artifactCards,
        artifactStreaming,
        fenceIndexBase,
        richLinks: true,
        deferTrailingBareLinks: streamingEffect === 'soft',
        codeLabels: {
          copy: t('chat.action.copy'),
          lineCountTemplate: t('community.code.lines', { count: '__COUNT__' }),
          showAllTemplate: t('community.code.show_all', { count: '__COUNT__' }),
        },
        artifactLabels: {
          generating: t('artifact.card.generating'),
          clickToOpen: t('artifact.card.click_to_open'),
          untitled: t('artifact.card.untitled'),
        },
        tableRegionLabel: t('chat.markdown.table.region_label'),
      }),
    [
      allowRemoteImages,
      allowRemoteLinkIcons,
      allowLocalImages,
      unwrapOuterMarkdownFence,
      streamingEffect,
      codeActions,
      artifactCards,
      artifactStreaming,
      fenceIndexBase,
      locale,
      isMathReady,
    ],
  );
}

function answerCodeButton(event: MouseEvent): void {
  const button = event.target instanceof Element ? event.target.closest('button') : null;
  const pre = button?.closest('pre');
  if (!button || !pre) return;
  if (button.matches('.code-copy-btn')) void copyCodeBlock(button);
  else if (button.matches('.code-show-all-btn')) expandCodeBlock(pre);
  else if (button.matches('.code-collapse-btn')) collapseCodeBlock(pre);
  else return;
  event.preventDefault();
  event.stopPropagation();
}

/** The globe behind it shows then. */
function hideBrokenFavicon({ target }: { target: EventTarget }): void {
  if (!(target instanceof HTMLImageElement) || !target.matches('[data-md-link-favicon]')) return;
  target.hidden = true;
  target.removeAttribute('src');
}
