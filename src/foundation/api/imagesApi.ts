import type { GeneratedAttachmentRow } from '../attachments/generatedAttachment';
import { apiClient, type RequestOptions } from './apiClient';
import { onlyOnce } from './createOnce';

export interface ImageGenerationParams {
  model: string;
  prompt: string;
  n?: number;
  size?: string;
  sourceImages?: { mime_type: string; data_url: string }[];
  conversationId?: string;
  messageId?: string;
  /** Lets the server create the conversation's title from `titlePrompt`, if the title is one of `titlePlaceholders`. */
  generateTitle?: boolean;
  titlePrompt?: string;
  titlePlaceholders?: string[];
}

/** Long, because a model takes minutes for some images, and the user can stop it. */
const DRAWING_LIMIT_MS = 600_000;

export const imagesApi = {
  generate(params: ImageGenerationParams, options?: RequestOptions) {
    const title = params.generateTitle && {
      generate_title: true,
      title_prompt: params.titlePrompt,
      title_placeholders: params.titlePlaceholders,
    };
    const body = {
      model: params.model,
      prompt: params.prompt,
      n: params.n,
      size: params.size,
      source_images: params.sourceImages,
      conversation_id: params.conversationId,
      message_id: params.messageId,
      ...title,
    };
    return apiClient.post<{ attachments: GeneratedAttachmentRow[] }>('/v1/images/generations', body, {
      ...onlyOnce(),
      silenceLimitMs: DRAWING_LIMIT_MS,
      ...options,
    });
  },
};
