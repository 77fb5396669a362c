import type { ReasoningEffort } from '../records/model';
import { type ApiEnvelope, apiClient } from './apiClient';

/** A model that the cloud offers. */
export interface ServerModelEntry {
  id: string;
  display_name?: string;
  /** The service that runs the model. `attribution_provider` is its maker, if that is another company. */
  provider: string;
  attribution_provider?: string;
  attribution_id?: string;
  kind?: string;
  output_modalities?: string[];
  default_enabled: boolean;
  /** In tokens; 0 means unknown. */
  context_window?: number;
  max_output_tokens?: number;
  supports_vision: boolean;
  supports_web_search?: boolean;
  reasoning?: { mode?: string; levels?: ReasoningEffort[]; default_level?: ReasoningEffort };
}

export const modelsApi = {
  async list(): Promise<ApiEnvelope<ServerModelEntry[]>> {
    const reply = await apiClient.get<{ models?: ServerModelEntry[] }>('/v1/models');
    return reply.success ? { ...reply, data: reply.data?.models ?? [] } : reply;
  },
};
