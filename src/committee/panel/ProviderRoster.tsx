import type { CSSProperties } from 'react';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import type { ModelDescriptor } from '../../foundation/records/model';
import './ProviderRoster.css';

interface ProviderRosterProps {
  models: readonly ModelDescriptor[];
  /** Both in pixels. */
  tileSize: number;
  overlap: number;
}

/** Several models in one glance: the marks of their makers, one over the other. */
export function ProviderRoster({ models, tileSize, overlap }: ProviderRosterProps) {
  const sizes = { '--tile': `${tileSize}px`, '--overlap': `${overlap}px` } as CSSProperties;
  return (
    <span className="qv-provider-roster" style={sizes}>
      {models.map(({ id, provider }) => (
        <span key={id} className="qv-provider-tile">
          <ProviderIcon provider={provider} size={Math.round(tileSize * 0.57)} />
        </span>
      ))}
    </span>
  );
}
