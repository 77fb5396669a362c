import { useEffect, useState } from 'react';
import { usePopupSession } from '../popup/popupSession';
import { ModelPicker } from './ModelPicker';

/** The list of models below the model button of Quick Ask. Starts with its first view whenever it opens. */
export function ModelDropdownWindow() {
  const currentModelId = usePopupSession((state) => state.currentModelId);
  const [opening, setOpening] = useState({ count: 0, modelId: '' });
  useEffect(
    () =>
      window.desktopBridge?.on('model-dropdown:set-current', (modelId) =>
        setOpening(({ count }) => ({ count: count + 1, modelId })),
      ),
    [],
  );
  return <ModelPicker key={opening.count} currentModelId={opening.modelId || currentModelId} />;
}
