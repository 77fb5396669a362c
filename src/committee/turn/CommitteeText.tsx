import type { ModelDescriptor } from '../../foundation/records/model';
import { MarkdownContent } from '../../render/markdown/MarkdownContent';
import { useMessageFontSize } from '../../render/markdown/messageFontSize';
import { useReplySelectionMenu } from '../../render/message/actions/useReplySelectionMenu';

const SMALLER_BY = { summary: 0, card: 1, column: 2 } as const;
const MIN_FONT_SIZE = 11;

/** Returns the font size: the synthesis is as large as any reply, and the answers are smaller. */
export function committeeFontSize(base: number, variant: keyof typeof SMALLER_BY): number {
  return Math.max(MIN_FONT_SIZE, base - SMALLER_BY[variant]);
}

interface CommitteeTextProps {
  text: string;
  variant: keyof typeof SMALLER_BY;
  /** Null if the author is unknown. */
  model: ModelDescriptor | null;
  question: string;
  messageId: string | null;
  isStreaming?: boolean;
  /** Whether the text ended too early. */
  isCutOff?: boolean;
}

/** Text by a model of the committee, with the menu for selected text. */
export function CommitteeText(props: CommitteeTextProps) {
  const { text, variant, model, question, messageId, isStreaming = false, isCutOff } = props;
  const fontSize = committeeFontSize(useMessageFontSize(), variant);
  const { menu, ...selectionHandlers } = useReplySelectionMenu({
    modelName: model?.displayName ?? 'AI',
    modelProvider: model?.provider ?? 'zibbo',
    sourceMessageId: messageId ?? undefined,
    sourceModelId: model?.id,
    resolveQuestion: () => question,
    isStreaming,
  });
  return (
    <div {...selectionHandlers}>
      <MarkdownContent
        content={text}
        fontSize={fontSize}
        codeActions="portable"
        allowRemoteLinkIcons
        isGradual
        streamingEffect={isStreaming ? 'soft' : undefined}
        isCutOff={isCutOff}
      />
      {menu}
    </div>
  );
}
