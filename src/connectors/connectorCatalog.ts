import type { LabelKey } from '../i18n/translate';

export type ConnectorCategory =
  | 'productivity'
  | 'communication'
  | 'development'
  | 'data'
  | 'storage'
  | 'design'
  | 'crm'
  | 'finance'
  | 'automation'
  | 'media';

export interface ConnectorCatalogEntry {
  id: string;
  nameKey: LabelKey;
  descriptionKey: LabelKey;
  category: ConnectorCategory;
  brandColor: string;
  logoId: string;
  /** How the app is usually connected. When connecting, the cloud's `auth_type` decides. */
  authType: 'oauth2' | 'api_key' | 'token' | 'none';
  /** What the cloud may do in the app, one line each. */
  scopes: readonly LabelKey[];
  featured: boolean;
  popular: boolean;
}

export const CONNECTOR_SCOPES = {
  email: ['connectors.scope.read_email', 'connectors.scope.send_email'],
  calendar: ['connectors.scope.read_calendar', 'connectors.scope.create_events'],
  files: ['connectors.scope.read_files', 'connectors.scope.write_files'],
  pages: ['connectors.scope.read_pages', 'connectors.scope.write_pages'],
  messages: ['connectors.scope.read_messages', 'connectors.scope.send_messages'],
  repos: ['connectors.scope.read_repos', 'connectors.scope.create_issues'],
  issues: ['connectors.scope.read_issues', 'connectors.scope.create_issues'],
  records: ['connectors.scope.read_data', 'connectors.scope.manage_records'],
  automate: ['connectors.scope.automate'],
  payments: ['connectors.scope.read_payments'],
  posts: ['connectors.scope.read_posts', 'connectors.scope.create_posts'],
  analytics: ['connectors.scope.read_analytics'],
} as const satisfies Record<string, readonly LabelKey[]>;

/** The ids with a name and a description in the translations, whose keys have underscores instead of hyphens. */
type ConnectorId<Key = LabelKey> = Key extends `connectors.app.${infer Name}`
  ? `connectors.app.${Name}_desc` extends LabelKey
    ? Hyphenated<Name>
    : never
  : never;
type Hyphenated<Name extends string> = Name extends `${infer Start}_${infer End}`
  ? `${Start}-${Hyphenated<End>}`
  : Name;

export function defineConnector(
  id: ConnectorId,
  category: ConnectorCategory,
  brandColor: string,
  authType: ConnectorCatalogEntry['authType'],
  scopes: readonly LabelKey[],
  { featured = false, popular = false } = {},
): ConnectorCatalogEntry {
  const nameKey = `connectors.app.${id.replaceAll('-', '_')}` as LabelKey;
  const descriptionKey = `${nameKey}_desc` as LabelKey;
  return { id, nameKey, descriptionKey, category, brandColor, logoId: id, authType, scopes, featured, popular };
}

const { email, calendar, files, pages, messages, repos, issues, records, automate, payments, posts, analytics } =
  CONNECTOR_SCOPES;
const FEATURED = { featured: true };
const POPULAR = { popular: true };

/** The apps that the interface can show, in display order. */
export const CONNECTOR_CATALOG: readonly ConnectorCatalogEntry[] = [
  defineConnector('gmail', 'productivity', '#EA4335', 'oauth2', email, FEATURED),
  defineConnector('google-calendar', 'productivity', '#4285F4', 'oauth2', calendar, FEATURED),
  defineConnector('notion', 'productivity', '#000000', 'oauth2', pages, FEATURED),
  defineConnector('feishu', 'communication', '#3370FF', 'oauth2', [...messages, ...calendar, ...pages], FEATURED),
  defineConnector('outlook', 'productivity', '#0A6ED1', 'oauth2', email, POPULAR),
  defineConnector('google-sheets', 'productivity', '#0F9D58', 'oauth2', records, POPULAR),
  defineConnector('asana', 'productivity', '#F06A6A', 'oauth2', issues, POPULAR),
  defineConnector('trello', 'productivity', '#0079BF', 'oauth2', issues),
  defineConnector('todoist', 'productivity', '#E44332', 'oauth2', issues),
  defineConnector('slack', 'communication', '#4A154B', 'oauth2', messages, FEATURED),
  defineConnector('discord', 'communication', '#5865F2', 'oauth2', messages, POPULAR),
  defineConnector('telegram', 'communication', '#26A5E4', 'token', messages),
  defineConnector('zoom', 'communication', '#0B5CFF', 'oauth2', ['connectors.scope.read_meetings']),
  defineConnector('github', 'development', '#181717', 'oauth2', repos, FEATURED),
  defineConnector('linear', 'development', '#5E6AD2', 'oauth2', issues, FEATURED),
  defineConnector('jira', 'development', '#2684FF', 'oauth2', issues, POPULAR),
  defineConnector('supabase', 'development', '#3ECF8E', 'oauth2', records, POPULAR),
  defineConnector('gitlab', 'development', '#FC6D26', 'oauth2', repos),
  defineConnector('vercel', 'development', '#000000', 'oauth2', ['connectors.scope.manage_deployments']),
  defineConnector('cloudflare', 'development', '#F38020', 'api_key', ['connectors.scope.manage_dns']),
  defineConnector('sentry', 'development', '#362D59', 'oauth2', ['connectors.scope.read_issues']),
  defineConnector('deepwiki', 'development', '#7C3AED', 'none', [], POPULAR),
  defineConnector('huggingface', 'development', '#FF9D00', 'none', []),
  defineConnector('exa', 'data', '#1D4ED8', 'none', []),
  defineConnector('google-drive', 'storage', '#1FA463', 'oauth2', files, FEATURED),
  defineConnector('dropbox', 'storage', '#0061FF', 'oauth2', files, POPULAR),
  defineConnector('onedrive', 'storage', '#0078D4', 'oauth2', files),
  defineConnector('box', 'storage', '#0061D5', 'oauth2', files),
  defineConnector('figma', 'design', '#F24E1E', 'oauth2', ['connectors.scope.read_files'], FEATURED),
  defineConnector('canva', 'design', '#00C4CC', 'oauth2', ['connectors.scope.read_files']),
  defineConnector('airtable', 'data', '#2D7FF9', 'oauth2', records, POPULAR),
  defineConnector('google-analytics', 'data', '#E37400', 'oauth2', analytics),
  defineConnector('hubspot', 'crm', '#FF7A59', 'oauth2', records, POPULAR),
  defineConnector('salesforce', 'crm', '#00A1E0', 'oauth2', records),
  defineConnector('stripe', 'finance', '#635BFF', 'api_key', payments, POPULAR),
  defineConnector('rube', 'automation', '#FF6B2C', 'oauth2', automate, FEATURED),
  defineConnector('zapier', 'automation', '#FF4F00', 'api_key', automate, POPULAR),
  defineConnector('youtube', 'media', '#FF0000', 'oauth2', posts, POPULAR),
  defineConnector('x-twitter', 'media', '#000000', 'oauth2', posts),
  defineConnector('reddit', 'media', '#FF4500', 'oauth2', posts),
];

/** Returns the apps that the cloud offers: first the featured ones, then the popular ones. */
export function suggestedConnectors(cloudCatalog: Readonly<Record<string, unknown>>): ConnectorCatalogEntry[] {
  const rank = ({ featured, popular }: ConnectorCatalogEntry) => (featured ? 0 : popular ? 1 : 2);
  return CONNECTOR_CATALOG.filter(({ id }) => Object.hasOwn(cloudCatalog, id)).sort((a, b) => rank(a) - rank(b));
}
