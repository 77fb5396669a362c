import { useEffect } from 'react';
import type { OpenArtifact } from '../../chat/chatState';
import { useChatStore } from '../../chat/chatStore';
import { isChatAppShell } from '../../foundation/device/runtime';
import { announce } from '../../kit/announce';
import { isTextField } from '../../kit/isTextField';
import { ArtifactViewer } from './ArtifactViewer';
import { SidePanelShell } from './SidePanelShell';

const ARTIFACT_PANEL_WIDTH = 480;
/** The space around the card. */
const FLOATING_MARGINS = 24;

/** Shows an artifact beside the conversation: a document from a reply, or an attached file. */
export function ArtifactPanel() {
  const artifact = useChatStore((state) => state.openArtifact);
  const isFloating = isChatAppShell();
  useSpokenTitle(artifact);
  const close = () => useChatStore.getState().setOpenArtifact(null);
  return (
    <SidePanelShell
      open={artifact !== null}
      label={artifact?.title}
      nominalWidth={ARTIFACT_PANEL_WIDTH + (isFloating ? FLOATING_MARGINS : 0)}
      floating={isFloating}
      onOverlayDismiss={close}
    >
      {artifact && <ArtifactViewer key={artifact.id} artifact={artifact} onClose={close} />}
    </SidePanelShell>
  );
}

/** Lets a screen reader say which artifact has opened if the focus stays on the button that opened it. */
function useSpokenTitle(artifact: OpenArtifact | null): void {
  const { id, title } = artifact ?? {};
  useEffect(() => {
    const focused = document.activeElement;
    if (id && title && focused?.closest('main') && !isTextField(focused)) announce(title);
  }, [id, title]);
}
