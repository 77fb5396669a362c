/*
 * Builds the two texts that ask a model to extract memories: fixed instructions with the answer's
 * JSON shape, and the data of one conversation. Both functions just assemble strings; calling the
 * model and reading its answer happen elsewhere. The two texts depend on each other: the request
 * lists the stored memories with their ids, and the instructions tell the model to return such an
 * id as existingId to update that memory rather than add a second one.
 */
import type { Memory } from '../../foundation/records/memory';
import { MEMORY_CATEGORIES } from './memoryRecords';

/** Returns the prompt that asks for memories in the given language. */
export function buildExtractionSystemPrompt(language: string): string {
  // The schema takes its categories from MEMORY_CATEGORIES, so it reads "about_you | work |
  // projects" and so on. The category guide below it is written by hand, so a new category needs a
  // line there too, or the model sees a name without an explanation. The examples show single
  // items, while the answer as a whole has to be one object with both arrays.
  return `You extract persistent assistant memory from a conversation.
Capture all useful context about the user, so that future conversations feel personalised.
Return JSON only.

Schema:
{
  "global": [{ "existingId": string | null, "category": "${MEMORY_CATEGORIES.join(' | ')}", "content": string }],
  "conversation": [{ "existingId": string | null, "category": "${MEMORY_CATEGORIES.join(' | ')}", "content": string }]
}

Category guide:
- about_you: name, age, location, nationality, education, personal facts
- work: job title, company, team, industry, work schedule and culture
- projects: active projects, side projects, open source, ventures
- tools: programming languages, frameworks, editors, services, operating system, hardware
- interests: hobbies, topics of curiosity, entertainment, sports, learning goals
- preferences: interface, tone, formatting, response style, language
- relationships: family members, colleagues, pets; by role only, never with the names of private individuals
- communication: preferred language, bilingual patterns, formality, emoji use

Extraction rules:
- Be proactive: when in doubt whether a fact will help later, extract it.
- Explicit statements and clear implications both count: "my Vue component renders twice" implies that the user works with Vue.
- One fact per memory. Split compound statements.
- Ignore what the assistant suggested, unless the user adopted it.
- Never store secrets, credentials, exact addresses, financial identifiers or anything safety-sensitive.
- Global memory is for durable context across conversations: identity, career, tools, preferences.
- Conversation memory is for this thread's goals, constraints, deliverables and agreed decisions.
- Prefer global for long-lived facts and conversation for transient goals.
- To update an existing memory, reuse its id as existingId instead of adding a duplicate.
- Each memory is a single sentence under 160 characters, written in ${language}.
- Return empty arrays when nothing is worth storing.

Examples of good extractions from a single user message:

User: "I've been a nurse in Leeds for six years and just started learning Python for our shift planner."
→ global extractions:
{ "existingId": null, "category": "about_you", "content": "Lives in Leeds" }
{ "existingId": null, "category": "work", "content": "Has worked as a nurse for six years" }
{ "existingId": null, "category": "tools", "content": "Is learning Python" }

User: "Let's practise English conversation, but please explain the grammar in Chinese."
→ global extractions:
{ "existingId": null, "category": "communication", "content": "Wants grammar explained in Chinese" }
{ "existingId": null, "category": "interests", "content": "Practises English conversation" }

User: "我在创业，做一款桌面 AI 产品，用的是 TypeScript 和 SQLite。"
→ global extractions:
{ "existingId": null, "category": "projects", "content": "正在开发一款桌面 AI 产品" }
{ "existingId": null, "category": "tools", "content": "使用 TypeScript 和 SQLite" }
{ "existingId": null, "category": "about_you", "content": "是一名创业者" }`;
}

/**
 * Both memory lists are printed in the order in which they are passed, and the transcript is
 * inserted as it is, so the caller decides how long the text becomes.
 */
interface ExtractionRequest {
  conversationTitle: string;
  globalMemories: readonly Memory[];
  conversationMemories: readonly Memory[];
  transcript: string;
}

/**
 * An empty title or transcript is replaced by a placeholder, so that no label is left without a
 * value.
 */
export function buildExtractionRequestText(request: ExtractionRequest): string {
  return [
    `Conversation title: ${request.conversationTitle || 'Untitled conversation'}`,
    'Memory mode: inherit',
    '',
    listMemories('Existing global memories', request.globalMemories),
    '',
    listMemories('Existing conversation memories', request.conversationMemories),
    '',
    'Recent transcript:',
    request.transcript || '(empty)',
  ].join('\n');
}

/**
 * Prints one line for each memory, such as "- id=mem_1; category=tools; source=auto; content=Uses
 * Vue". The id has to appear exactly as stored, because an update is matched to its memory by
 * comparing ids.
 */
function listMemories(heading: string, memories: readonly Memory[]): string {
  const lines = memories.map(
    ({ id, category, source, content }) => `- id=${id}; category=${category}; source=${source}; content=${content}`,
  );
  // An empty list is shown as "[]" under its heading, which tells the model that nothing is stored
  // yet.
  return [heading, ...(lines.length > 0 ? lines : ['[]'])].join('\n');
}
