/*
 * Shows the models in one of three views: the main one with the quick access rows, and two lists
 * behind it. The session store supplies the models, and `listPickerModels` sorts them into the
 * three groups. Local state holds only the view, so a caller that wants the main view again has to
 * mount the picker anew, for example with a new key.
 */
import { useState } from 'react';
import type { ModelDescriptor } from '../../foundation/records/model';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';
import { usePopupSession } from '../popup/popupSession';
import { useWindowTitle } from '../popup/useWindowTitle';
import { ModelPickerRow } from './ModelPickerRow';
import { ModelPickerSectionHeader } from './ModelPickerSectionHeader';
import { ModelPickerView } from './ModelPickerView';
import { listPickerModels } from './modelPickerLists';
import { type ModelRowHover, useModelTooltip } from './useModelTooltip';
import '../popup/popup.css';
import './ModelPicker.css';

type View = 'main' | 'myModels' | 'cloud';

export function ModelPicker({ currentModelId }: { currentModelId: string }) {
  const { t } = useLocale();
  // Called without a selector, so any change in the session store renders the picker again and the
  // groups stay current.
  const { quickAccess, myModels, moreCloudModels } = listPickerModels(usePopupSession());
  useWindowTitle(t('model_selector.current_model'));
  const [view, setView] = useState<View>('main');
  const { hoverOf, hideTooltip } = useModelTooltip();

  // Both directions go through here. The row under the pointer disappears with its view, so the
  // tooltip is hidden first instead of relying on the row to notice that the pointer left.
  function open(next: View) {
    hideTooltip();
    setView(next);
  }
  // The parameter hides the `hoverOf` of the hook on purpose: a view that passes none gets rows
  // without a tooltip. Only the main view passes it.
  const rows = (models: readonly ModelDescriptor[], hoverOf?: (model: ModelDescriptor) => ModelRowHover) =>
    models.map((model) => (
      <ModelPickerRow key={model.id} model={model} isCurrent={model.id === currentModelId} hover={hoverOf?.(model)} />
    ));

  if (view !== 'main') {
    const isCloud = view === 'cloud';
    // Either list can be empty here. The main view always offers the cloud list, even with no
    // models in it, and `myModels` can lose its last model while its view is open.
    const models = isCloud ? moreCloudModels : myModels;
    return (
      <ModelPickerView key={view} label={t('model_selector.current_model')} onBack={() => open('main')}>
        <button type="button" className="qv-menu-item" onClick={() => open('main')}>
          <AppIcon name="chevronLeft" size={15} />
          <span className="qv-menu-item-label">{t('model_selector.quick_access')}</span>
        </button>
        <div className="qv-model-window-divider" />
        {isCloud ? (
          <ModelPickerSectionHeader icon="cloud" color="var(--text-brand)" label={t('model_selector.section.cloud')} />
        ) : (
          <ModelPickerSectionHeader icon="key" label={t('model_selector.section.api_keys')} />
        )}
        {rows(models)}
        {models.length === 0 && <p className="qv-model-window-hint">{t('model_selector.search_no_results')}</p>}
      </ModelPickerView>
    );
  }

  const group = (next: View, icon: AppIconName, label: string) => (
    <button type="button" className="qv-menu-item" aria-haspopup="menu" onClick={() => open(next)}>
      <AppIcon name={icon} />
      <span className="qv-menu-item-label">{label}</span>
      <AppIcon name="chevronRight" size={14} className="qv-menu-item-arrow" />
    </button>
  );
  // Both returns put a `ModelPickerView` in the same place. Its key makes React mount a new one
  // for each view, so no state of the previous view carries over.
  return (
    <ModelPickerView key={view} label={t('model_selector.current_model')}>
      <div className="qv-menu-heading">{t('model_selector.quick_access')}</div>
      {rows(quickAccess, hoverOf)}
      {quickAccess.length === 0 && <p className="qv-model-window-hint">{t('model_selector.empty_pin_hint')}</p>}
      <div className="qv-model-window-divider" />
      {myModels.length > 0 && group('myModels', 'key', t('model_selector.my_models'))}
      {group('cloud', 'grid', t('model_selector.more_cloud_models'))}
    </ModelPickerView>
  );
}
