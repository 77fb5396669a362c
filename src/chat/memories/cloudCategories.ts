import type { MemoryCategory } from '../../foundation/records/memory';

/** The cloud has only four categories. */
type CloudCategory = 'about_you' | 'interests' | 'projects' | 'preferences';

const TO_CLOUD: Record<MemoryCategory, CloudCategory> = {
  about_you: 'about_you',
  relationships: 'about_you',
  interests: 'interests',
  projects: 'projects',
  work: 'projects',
  tools: 'projects',
  preferences: 'preferences',
  communication: 'preferences',
};

export function toCloudCategory(category: MemoryCategory): CloudCategory {
  return TO_CLOUD[category];
}

export function fromCloudCategory(category: string): CloudCategory {
  return Object.values(TO_CLOUD).find((known) => known === category) ?? 'preferences';
}
