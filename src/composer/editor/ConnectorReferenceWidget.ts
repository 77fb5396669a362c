import { WidgetType } from '@codemirror/view';
import { t } from '../../i18n/translate';
import type { EditorConnectorReference, ReferenceTarget } from './connectorReferences';

/** The name of a connected app, in place of the same text. */
export class ConnectorReferenceWidget extends WidgetType {
  constructor(
    private readonly reference: EditorConnectorReference,
    private readonly onOpen: (target: ReferenceTarget) => void,
  ) {
    super();
  }

  /**
   * If this returns true, CodeMirror may keep the element that is shown. That element still calls
   * the `onOpen` it was built with, because the callback isn't compared.
   */
  override eq(other: ConnectorReferenceWidget): boolean {
    const { refId, connectorId, displayName, logoId } = this.reference;
    const next = other.reference;
    return (
      refId === next.refId &&
      connectorId === next.connectorId &&
      displayName === next.displayName &&
      logoId === next.logoId
    );
  }

  override toDOM(): HTMLElement {
    const { connectionId, connectorId, displayName, logoId } = this.reference;
    const chip = document.createElement('button');
    // A button without a type would submit a form around it.
    chip.type = 'button';
    chip.setAttribute('role', 'link');
    chip.className = 'qv-composer-connector-reference';
    // The chip sits inside editable content; without this the browser could put the caret into the
    // name and edit it.
    chip.contentEditable = 'false';
    chip.dataset.connectorId = connectorId;
    chip.setAttribute('aria-label', t('connectors.reference.sent_label', { name: displayName }));
    chip.title = t('connectors.reference.open_details', { name: displayName });
    // The caret stays where it is.
    chip.addEventListener('pointerdown', (event) => event.preventDefault());
    // Cancelling the press keeps the focus and the caret in place but doesn't cancel the click
    // that follows.
    chip.addEventListener('mousedown', (event) => event.preventDefault());
    chip.addEventListener('click', () => this.onOpen({ connectionId, connectorId, displayName, logoId }));

    const label = document.createElement('span');
    label.className = 'qv-composer-connector-reference__label';
    // Set as text, so that a name with markup characters is shown literally.
    label.textContent = displayName;
    chip.append(label);
    return chip;
  }

  /**
   * Tells CodeMirror to leave events inside the chip to the listeners above.
   */
  override ignoreEvent(): boolean {
    return true;
  }
}
