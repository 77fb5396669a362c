import { WidgetType } from '@codemirror/view';
import { createRoot, type Root } from 'react-dom/client';
import { ConnectorReferenceText } from '../../connectors/ConnectorReferenceText';
import type { ConnectorReference } from '../../foundation/records/connectorReference';

const roots = new WeakMap<HTMLElement, Root>();

/** Shows the name of a connected app in place of the same text, as it will look in the sent message. */
export class ConnectorReferenceWidget extends WidgetType {
  constructor(private readonly reference: ConnectorReference) {
    super();
  }

  override eq({ reference }: ConnectorReferenceWidget): boolean {
    const { refId, connectorId, displayName } = this.reference;
    return refId === reference.refId && connectorId === reference.connectorId && displayName === reference.displayName;
  }

  override toDOM(): HTMLElement {
    const { displayName } = this.reference;
    const chip = document.createElement('span');
    chip.contentEditable = 'false';
    // Keeps the caret where it is.
    chip.addEventListener('mousedown', (event) => event.preventDefault());
    const root = createRoot(chip);
    roots.set(chip, root);
    root.render(
      <ConnectorReferenceText
        content={displayName}
        references={[{ ...this.reference, start: 0, end: displayName.length }]}
      />,
    );
    return chip;
  }

  override destroy(chip: HTMLElement): void {
    // The text may change while React is rendering, when a root can't be unmounted.
    queueMicrotask(() => roots.get(chip)?.unmount());
  }

  override ignoreEvent(): boolean {
    return true;
  }
}
