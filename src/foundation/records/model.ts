export type ReasoningEffort = 'off' | 'minimal' | 'low' | 'medium' | 'high' | 'xhigh' | 'max';

export interface ModelDescriptor {
  /** The key in the catalogue. Those of cloud models begin with "cloud-". */
  readonly id: string;
  /** The server's id, if it isn't `id` without "cloud-". */
  readonly cloudModelId?: string;
  readonly attributionId?: string;
  readonly attributionProvider?: string;
  readonly displayName: string;
  readonly provider: string;
  readonly source: 'cloud' | 'api-key' | 'mock';
  /** Cloud models only; absent counts as true. */
  readonly defaultEnabled?: boolean;
  /** The context window, in tokens. */
  readonly maxTokens: number;
  readonly maxOutputTokens?: number;
  readonly supportsVision: boolean;
  readonly supportsNativeWebSearch?: boolean;
  readonly supportsImageReferences?: boolean;
  /** Absent means a text model. */
  readonly modelKind?: 'image';
  /** "native" always reasons, "optional" can be switched on and off. Without a value, the model doesn't reason. */
  readonly thinkingMode?: 'native' | 'optional';
  readonly reasoningLevels?: readonly ReasoningEffort[];
  readonly defaultReasoningEffort?: ReasoningEffort;
  readonly badge?: string;
}

export interface CustomModel {
  modelId: string;
  displayName: string;
  supportsThinking: boolean;
}

export interface DiscoveredModel {
  modelId: string;
  displayName: string;
  contextWindow: number;
  capabilities: string[];
}

/** An external provider, used with the user's own API key. */
export interface ProviderConfig {
  provider: string;
  apiKey: string;
  baseUrl: string | null;
  isVerified: boolean;
  /** Absent counts as enabled. */
  enabled?: boolean;
  customModels?: CustomModel[];
  discoveredModels?: DiscoveredModel[];
}
