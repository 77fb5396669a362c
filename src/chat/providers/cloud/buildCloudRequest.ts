/*
 * Builds the snake_case JSON body that starts a cloud turn from the request, its routing data and
 * attachments that are already loaded. The fields common to both kinds of turn are written
 * directly. The last spread then adds either the `incognito` flag alone or the ids, time,
 * connectors and reply focus of a stored turn, so an anonymous turn never carries those.
 */
import { cloudReasoningEffort } from '../../../foundation/api/cloudModels';
import { getCachedDeviceId } from '../../../foundation/device/deviceInfo';
import { connectorReferencesToWire } from '../../../foundation/messageParts/connectorReferences';
import type { CloudRoutingMetadata, CompletionRequest } from '../../../foundation/records/llmProvider';
import type { CloudAttachmentPayload } from './cloudAttachments';

/** Returns the body of a chat request to the product's cloud. Undefined fields are left out of the JSON. */
export function buildCloudRequest(
  request: CompletionRequest,
  cloud: CloudRoutingMetadata,
  attachments: CloudAttachmentPayload[],
): unknown {
  // Either `true` or `undefined`, never `false`. `response_mode` and `web_search` both derive from
  // it, so they appear together or are both left out.
  const searchesItself = (request.webSearchEnabled && cloud.nativeWebSearch) || undefined;
  return {
    conversation_id: cloud.conversationId,
    prompt: cloud.userPrompt,
    attachments: attachments.length > 0 ? attachments : undefined,
    model: cloud.serverModelId,
    max_tokens: request.maxTokens,
    source_device_id: getCachedDeviceId(),
    response_mode: searchesItself && 'interactive',
    web_search: searchesItself,
    reasoning_effort: cloudReasoningEffort(request),
    context_messages: cloud.contextMessages?.map(({ id, role, content, modelId, createdAt }) => ({
      id,
      role,
      content,
      model: modelId,
      created_at: createdAt,
    })),
    ...(cloud.incognito ? { incognito: true } : storedTurnFields(cloud)),
  };
}

/** Returns the fields that the server needs to store the turn. An anonymous turn isn't stored. */
function storedTurnFields(cloud: CloudRoutingMetadata) {
  // Without a reply focus, the `&&` below yields `undefined` and the whole `reply_focus` object is
  // dropped.
  const { replyFocus } = cloud;
  // Disabled artifacts and an empty connector list become `undefined`, so neither `false` nor `[]`
  // is sent.
  return {
    user_message_id: cloud.userMessageId,
    assistant_message_id: cloud.assistantMessageId,
    created_at: cloud.askedAt,
    artifacts: cloud.artifactsEnabled || undefined,
    connector_ids: cloud.connectorIds?.length ? cloud.connectorIds : undefined,
    connector_references: connectorReferencesToWire(cloud.connectorReferences),
    reply_focus: replyFocus && {
      quoted_text: replyFocus.quotedText,
      source_message_id: replyFocus.sourceMessageId,
      source_model_id: replyFocus.sourceModelId,
      source_label: replyFocus.sourceLabel,
    },
  };
}
