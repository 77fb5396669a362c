import { useEffect, useState } from 'react';
import type { ModelDescriptor } from '../../foundation/records/model';
import { usePopupSession } from '../popup/popupSession';
import { changeDraft } from './quickAskDraft';
import { pickQuickAskModel } from './quickAskModels';

/** Returns the model for the question: the user's choice here, until another model is selected in the main window. */
export function useQuickAskModel(): ModelDescriptor | undefined {
  const { catalog, currentModelId, availableApiModelIds } = usePopupSession();
  const [choice, setChoice] = useState({ modelId: '', insteadOf: '' });

  useEffect(
    () =>
      window.desktopBridge?.on('model-dropdown:selected', (modelId) => {
        setChoice({ modelId, insteadOf: usePopupSession.getState().currentModelId });
        changeDraft({ isForOwnServer: false });
      }),
    [],
  );

  const chosenId = choice.insteadOf === currentModelId ? choice.modelId : '';
  return pickQuickAskModel(catalog, [chosenId, currentModelId], availableApiModelIds);
}
