import { isPdfAttachment } from '../../foundation/attachments/attachmentLimits';
import type { LLMProvider } from '../../foundation/records/llmProvider';
import type { ModelDescriptor } from '../../foundation/records/model';
import { providerRegistry } from '../providers/providerRegistry';

/** Whether a file that is no picture reaches the model. The cloud reads files itself; other providers take PDFs at most. */
export function canReadFile(model: ModelDescriptor, { name, type }: Pick<File, 'name' | 'type'>): boolean {
  if (model.source === 'cloud') return true;
  return (
    isPdfAttachment({ type: 'file', name }, type) && canReadPdfs(model, providerRegistry.getProvider(model.provider))
  );
}

export function canReadPdfs({ id, supportsVision }: ModelDescriptor, provider: LLMProvider | undefined): boolean {
  return supportsVision && provider?.supportsNativeFileInput?.(id, 'application/pdf') === true;
}
