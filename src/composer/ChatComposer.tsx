import type { ComposerSubmission } from './composerSubmission';
import type { SelectedImageStyle } from './templates/imageStyleTemplates';

export interface ChatComposerProps {
  /** In pixels. */
  composerMinHeight?: number;
  hideAnonymousNotice?: boolean;
  /** Blocks sending; a running reply can still be stopped. */
  sendDisabled?: boolean;
  /** Takes over every send. The composer is emptied when it resolves, and keeps everything when it rejects. */
  sendOverride?: (submission: ComposerSubmission) => Promise<void>;
  placeholderOverride?: string;
  availableModes?: readonly ('chat' | 'work')[];
  surfaceVariant?: 'default' | 'image-creation';
  selectedImageStyle?: SelectedImageStyle | null;
  onClearImageStyle?: () => void;
  /** Called after a send that carried the style. */
  onImageStyleSubmitted?: () => void;
}

export function ChatComposer(_props: ChatComposerProps): React.ReactNode {
  throw new Error('ChatComposer is not built yet');
}
