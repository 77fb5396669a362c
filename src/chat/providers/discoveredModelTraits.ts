import { MODEL_CATALOG } from '../models/modelCatalog';
import { withoutFolders } from '../models/modelIds';

const UPPER_CASE_WORDS = ['o', 'o1', 'o3', 'r1', 'qwq'];

/** Parts of model ids that indicate a capability. */
const ABILITY_MARKS: [capability: string, marks: RegExp][] = [
  ['reasoning', /reasoning|r1|o3|o4|think|qwq|agentic/],
  // "-v3" is a version.
  ['vision', /vision|vl|multimodal|gm|-v(?!\d)|visual/],
  ['code', /code|coding|devstral|dev-/],
  // "mini" as a whole word, or every Gemini and MiniMax model would count as fast.
  ['fast', /flash|\bmini\b|nano|lite|turbo|instant|-fast|speed/],
];

/**
 * GPT-4o, GPT-4.1 and later, GPT-5 and later, the o-series, Claude 3 and later, and Gemini can see images, although
 * their ids don't say so.
 */
const SEEING_FAMILIES =
  /^(gpt-4o|gpt-4\.[1-9]|gpt-([5-9]|[1-9]\d+)([.-]|$)|o[1-9]\d*(-|$)|claude-(?!v?[12]|instant)|gemini-)/;

/** The same for models of the catalogue. Other services write "claude-sonnet-4.6" for "claude-sonnet-4-6". */
const withDashes = (modelId: string) => modelId.toLowerCase().replaceAll('.', '-');
const SEEING_MODELS = new Set(MODEL_CATALOG.filter((model) => model.supportsVision).map(({ id }) => withDashes(id)));

/** Returns a readable name, such as "GPT 4o" for "openai/gpt-4o-preview". A date at the end stays, in brackets. */
export function readableModelName(modelId: string): string {
  const ownName = withoutFolders(modelId);
  const name = ownName
    .replace(/-(preview|beta|latest|dev|experimental|test)$/i, '')
    .replace(/-\d{8}$/, '')
    .replace(/-\d{4}-\d\d-\d\d$/, '')
    .split('-')
    .map(readableWord)
    .join(' ');
  const [, date] = /-(\d{4}-\d\d-\d\d|\d{8})$/.exec(ownName) ?? [];
  return date ? `${name} (${date})` : name;
}

export function discoveredModelCapabilities(modelId: string): string[] {
  const id = withoutFolders(modelId).toLowerCase();
  const isSeeing = SEEING_FAMILIES.test(id) || SEEING_MODELS.has(withDashes(id));
  const capabilities = ABILITY_MARKS.filter(
    ([capability, marks]) => marks.test(id) || (capability === 'vision' && isSeeing),
  ).map(([capability]) => capability);
  return capabilities.length > 0 ? capabilities : ['chat'];
}

function readableWord(word: string): string {
  const lowerCase = word.toLowerCase();
  if (lowerCase === 'gpt') return 'GPT';
  if (lowerCase === 'claude') return 'Claude';
  if (UPPER_CASE_WORDS.includes(lowerCase)) return word.toUpperCase();
  return word.charAt(0).toUpperCase() + word.slice(1);
}
