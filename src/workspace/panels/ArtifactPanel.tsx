import { useChatStore } from '../../chat/chatStore';
import { isChatAppShell } from '../../foundation/device/runtime';
import { ArtifactViewer } from './ArtifactViewer';
import { SidePanelShell } from './SidePanelShell';

const ARTIFACT_PANEL_WIDTH = 480;
/** The room around the card. */
const FLOATING_MARGINS = 24;

/** Shows what a reply wrote as a document of its own, beside the conversation. */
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
