import { isPdfAttachment } from '../../foundation/attachments/attachmentLimits';
import type { LLMProvider } from '../../foundation/records/llmProvider';
import type { ModelDescriptor } from '../../foundation/records/model';
import { providerRegistry } from '../providers/providerRegistry';

/**
 * Whether the model can read a file that isn't an image. The cloud reads all files itself, other providers at most
 * PDFs.
 */
export function canReadFile(model: ModelDescriptor, { name, type }: Pick<File, 'name' | 'type'>): boolean {
  if (model.source === 'cloud') return true;
  return (
    isPdfAttachment({ type: 'file', name }, type) && canReadPdfs(model, providerRegistry.getProvider(model.provider))
  );
}

export function canReadPdfs({ id, supportsVision }: ModelDescriptor, provider: LLMProvider | undefined): boolean {
  return supportsVision && provider?.supportsNativeFileInput?.(id, 'application/pdf') === true;
}
