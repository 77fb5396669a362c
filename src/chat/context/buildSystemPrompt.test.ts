/*
 * Tests which sections the system prompt contains and in what order. The tests fill the real
 * settings and memory stores, which are shared, so the settings and the memory list are reset
 * before each one.
 */
import { beforeEach, expect, test } from 'vitest';
import { DEFAULT_APP_SETTINGS } from '../../foundation/appSettings/appSettings';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import type { MemoryCategory } from '../../foundation/records/memory';
import { useMemoryStore } from '../memories/memoryStore';
import { buildSystemPrompt } from './buildSystemPrompt';
import { relevanceTokens } from './selectRelevantMemories';

const LANGUAGE_LINE =
  "[Language] Always respond in the same language the user writes in. If the user's language is ambiguous, default to English (English).";

const TURN = { conversationId: 'c', projectId: null, projects: [] };

/**
 * A conversation id makes the memory belong to that conversation; without one it is global.
 */
const remember = (category: MemoryCategory, content: string, conversationId: string | null = null) =>
  useMemoryStore
    .getState()
    .addMemory(category, content, 'auto', { scopeType: conversationId ? 'conversation' : 'global', conversationId });

beforeEach(() => {
  // The artifact instruction is switched off here, since it would otherwise add its own sections
  // to every expected prompt.
  useAppSettingsStore.setState({ ...DEFAULT_APP_SETTINGS, artifactsEnabled: false });
  useMemoryStore.setState({ memories: [] });
});

test('without settings and memories, only the language line is left', () => {
  expect(buildSystemPrompt(TURN)).toBe(LANGUAGE_LINE);
});

test('the sections are in the right order', () => {
  useAppSettingsStore.setState({ aboutWorkRole: 'product', aboutNote: ' Likes lists ', systemPrompt: 'Be kind.' });
  useAppSettingsStore.setState({ artifactsEnabled: true });
  remember('about_you', 'Lives in Leeds');
  remember('projects', 'Plans the launch', 'c');
  // This memory belongs to another conversation and must not show up in the prompt.
  remember('projects', 'Of another thread', 'd');
  const project = { id: 'p', name: 'P', description: '', instructions: ' Use SI units. ' };
  const prompt = buildSystemPrompt({
    ...TURN,
    projectId: 'p',
    projects: [{ ...project, createdAt: '', updatedAt: '', deletedAt: null }],
    manualSystemPrompt: 'Answer in rhyme.',
  });
  // The split at blank lines also cuts the artifact instruction into four parts, so it fills four
  // entries. Its long second paragraph is matched loosely.
  expect(prompt?.split('\n\n').map((section) => section.split('\n')[0])).toEqual([
    'About the user:',
    'Be kind.',
    'Use SI units.',
    'Project file safety:',
    'Answer in rhyme.',
    'Remembered context:',
    'Global memory',
    'Conversation memory',
    '## Artifacts',
    expect.any(String),
    '```LANGUAGE artifact id="kebab-case-id" title="Short human title"',
    'Rules:',
    LANGUAGE_LINE,
  ]);
  expect(prompt).toContain('- Work: Product manager\n- Context: Likes lists');
  // The blank line right after the fact shows that the group ends there, without the memory of the
  // other thread.
  expect(prompt).toContain('Conversation memory\nProjects:\n- Plans the launch\n\n');
});

test('memories are included if they match the question or are always relevant', () => {
  remember('interests', 'Plays chess every weekend');
  remember('interests', 'Likes jazz');
  remember('preferences', 'Wants short answers');
  const prompt = buildSystemPrompt({ ...TURN, latestUserMessage: 'which chess opening should I learn' });
  expect(prompt).toContain('- Plays chess every weekend');
  // This memory shares no word with the question, so it is there because of its category.
  expect(prompt).toContain('- Wants short answers');
  expect(prompt).not.toContain('jazz');

  // Pausing affects learning, not use: stored memories still reach the prompt. Switching memory
  // off removes the whole section.
  useMemoryStore.setState({ learningPaused: true });
  expect(buildSystemPrompt(TURN)).toContain('- Wants short answers');
  useAppSettingsStore.setState({ memoryEnabled: false });
  expect(buildSystemPrompt(TURN)).toBe(LANGUAGE_LINE);
});

test('Chinese text is compared by pairs of characters', () => {
  // Five characters in a row give four overlapping pairs. A single character forms no pair and is
  // dropped, while the Latin word is kept whole in lower case.
  expect([...relevanceTokens('我喜欢吃辣 Tea 茶')]).toEqual(['我喜', '喜欢', '欢吃', '吃辣', 'tea']);
});
