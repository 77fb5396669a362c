import type { ContextChipProps } from './ContextChip';

interface ReplyQuoteChipProps extends ContextChipProps {
  /** True inside the bubble of a sent message. */
  embedded?: boolean;
}

export function ReplyQuoteChip(_props: ReplyQuoteChipProps): React.ReactNode {
  throw new Error('ReplyQuoteChip is not built yet');
}
