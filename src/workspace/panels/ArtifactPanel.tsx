import { useChatStore } from '../../chat/chatStore';
import { isChatAppShell } from '../../foundation/device/runtime';
import { ArtifactViewer } from './ArtifactViewer';
import { SidePanelShell } from './SidePanelShell';

const ARTIFACT_PANEL_WIDTH = 480;
/** The space around the card. */
const FLOATING_MARGINS = 24;

/** Shows an artifact beside the conversation: a document from a reply, or an attached file. */
export function ArtifactPanel() {
  const artifact = useChatStore((state) => state.openArtifact);
  const isFloating = isChatAppShell();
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
