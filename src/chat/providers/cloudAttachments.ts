/*
 * Describes how attachments enter cloud requests: the record that a request carries, the options
 * for producing it, and two budgets from the foundation under local names.
 */
import { CLOUD_REQUEST_ATTACHMENT_BUDGET, DEFAULT_ATTACHMENT_BUDGET } from '../../foundation/attachmentLimits';
import type { Attachment } from '../../foundation/records/attachment';
import type { CloudAttachmentSource } from '../../foundation/records/llmProvider';

/**
 * This is the same object as the foundation's budget, not a copy.
 */
export const CLOUD_ATTACHMENT_LIMITS = CLOUD_REQUEST_ATTACHMENT_BUDGET;
export const DEFAULT_ATTACHMENT_LIMITS = DEFAULT_ATTACHMENT_BUDGET;

/** One attachment as requests carry it. */
export interface CloudAttachmentPayload {
  type: 'image' | 'file';
  name: string;
  mime_type: string;
  data_url: string;
}

export function toCloudAttachmentSources(_attachments: readonly Attachment[]): CloudAttachmentSource[] {
  throw new Error('toCloudAttachmentSources is not built yet');
}

export interface MaterializeOptions {
  signal?: AbortSignal;
  /**
   * Has the signature of the global fetch, so a replacement must accept the same arguments.
   */
  fetchSource?: typeof fetch;
  /** Called before and after every step; it may throw to end the work. */
  checkpoint?: () => void;
  /**
   * Replacement limits need every field of the request budget.
   */
  limits?: typeof CLOUD_ATTACHMENT_LIMITS;
}

export function materializeCloudAttachments(
  _sources: readonly CloudAttachmentSource[],
  _options?: MaterializeOptions,
): Promise<CloudAttachmentPayload[]> {
  throw new Error('materializeCloudAttachments is not built yet');
}
