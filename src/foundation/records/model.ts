export type ReasoningEffort = 'off' | 'minimal' | 'low' | 'medium' | 'high' | 'xhigh' | 'max';

export interface ModelDescriptor {
  /** The key in the catalogue; cloud models begin with "cloud-". */
  readonly id: string;
  /** The server's id, where it is not `id` without "cloud-". */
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
  /** "native" always reasons, "optional" can be switched, absent does not reason. */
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

/** One outside provider that runs on the user's own key. */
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
