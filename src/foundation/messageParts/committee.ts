/*
 * Holds the limits for committees of models and creates their ids and presets. Custom presets get
 * a random id, while the built-in ones have fixed ids and are part of the code.
 */
import { createRandomId } from '../ids';
import type { CommitteePreset } from '../records/committeePreset';

export const COMMITTEE_MIN_MODELS = 2;
export const DEFAULT_COMMITTEE_SIZE = 3;
export const COMMITTEE_MAX_MODELS = 6;
export const MAX_CUSTOM_COMMITTEE_PRESETS = 6;

export const COMMITTEE_MEMBER_OUTPUT_TOKEN_BUDGET = 16_384;
export const COMMITTEE_SUMMARY_OUTPUT_TOKEN_BUDGET = 24_576;

/** In pixels. */
export const COMMITTEE_COLUMN_MIN_WIDTH = 260;

export function createCommitteeSessionId(): string {
  return `cmts-${createRandomId()}`;
}

export function createCommitteeResponseId(): string {
  return `cmtr-${createRandomId()}`;
}

/**
 * Keeps the first six models and drops the rest without an error: eight ids become six. It checks
 * neither the minimum of two nor the number of existing presets, so callers must do that. The
 * slice also copies, so the preset doesn't share the caller's array.
 */
export function createCommitteePreset(name: string, modelIds: readonly string[]): CommitteePreset {
  return {
    id: `cpre-${createRandomId()}`,
    name,
    description: '',
    modelIds: modelIds.slice(0, COMMITTEE_MAX_MODELS),
    icon: 'star',
    isBuiltIn: false,
  };
}

/**
 * Each lists three models, as many as the default size.
 */
export const BUILT_IN_COMMITTEE_PRESETS: readonly CommitteePreset[] = [
  {
    id: 'preset-balanced',
    name: 'Balanced Panel',
    description: 'A diverse mix of top-tier models for general-purpose comparison',
    modelIds: ['cloud-claude-sonnet-4-6', 'cloud-gpt-5.6-sol', 'cloud-gemini-3.1-pro'],
    icon: 'balance',
    isBuiltIn: true,
  },
  {
    id: 'preset-reasoning',
    name: 'Deep Reasoning',
    description: 'Models with strong reasoning and thinking capabilities',
    modelIds: ['cloud-claude-opus-4-8', 'cloud-deepseek-v4-flash', 'cloud-gpt-5.6-sol'],
    icon: 'brain',
    isBuiltIn: true,
  },
  {
    id: 'preset-fast',
    name: 'Speed Panel',
    description: 'Fast, lightweight models for quick comparison',
    modelIds: ['cloud-claude-haiku-4-5', 'cloud-deepseek-v4-flash', 'cloud-gemini-3.5-flash-lite'],
    icon: 'zap',
    isBuiltIn: true,
  },
];
