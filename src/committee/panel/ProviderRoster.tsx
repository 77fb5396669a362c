import type { CSSProperties } from 'react';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import type { ModelDescriptor } from '../../foundation/records/model';
import './ProviderRoster.css';

interface ProviderRosterProps {
  /** `title` is the tooltip of a model. */
  models: readonly (Pick<ModelDescriptor, 'id' | 'provider'> & { title?: string })[];
  /** Both in pixels. */
  tileSize: number;
  overlap: number;
}

/** Shows several models in little space, as overlapping icons of their providers. */
export function ProviderRoster({ models, tileSize, overlap }: ProviderRosterProps) {
  const sizes = { '--tile': `${tileSize}px`, '--overlap': `${overlap}px` } as CSSProperties;
  return (
    <span className="qv-provider-roster" style={sizes}>
      {models.map(({ id, provider, title }, index) => (
        <span key={id} className="qv-provider-tile" title={title} style={{ '--place': index } as CSSProperties}>
          <ProviderIcon provider={provider} size={Math.round(tileSize * 0.57)} />
        </span>
      ))}
    </span>
  );
}
