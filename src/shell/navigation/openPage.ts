import { useChatStore } from '../../chat/chatStore';
import { useConnectorsStore } from '../../connectors/connectorsStore';
import { useAppAreaStore } from '../../places/appAreaStore';
import { useCommunityPlace } from '../../places/communityPlace';
import { openNotebook } from './openNotebook';
import type { DestinationView } from './routes';

/** A page opens where it was left. Asked for again, it leads from what is open on it back to everything it has. */
export function openPage(view: DestinationView): void {
  const { area, openWorkspace } = useAppAreaStore.getState();
  const { chatView, setChatView } = useChatStore.getState();
  if (area === 'workspace' && chatView === view) closeDetail(view);
  openWorkspace();
  setChatView(view);
}

function closeDetail(view: DestinationView): void {
  if (view === 'notebooks') openNotebook(null);
  if (view === 'connectors') useConnectorsStore.getState().selectConnector(null);
  if (view === 'community') useCommunityPlace.getState().open({ kind: 'section', section: 'discover' });
}
