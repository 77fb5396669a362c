/*
 * Looks up a tool category in a table of icon names and colours and draws the match at 16 px. A
 * category that the table lacks gets the help icon.
 */
import { AppIcon, type AppIconName } from '../../../kit/icons/AppIcon';

const UNKNOWN: ToolCategoryIcon = { name: 'helpCircle', color: 'var(--text-tertiary)' };

interface ToolCategoryIcon {
  name: AppIconName;
  /** Indicates what the tool does: for example, reading a file is grey, and changing one has a colour. */
  color: string;
}

/**
 * Reading and writing a file share one icon, so only the colour tells them apart.
 */
export const TOOL_CATEGORY_ICONS: ReadonlyMap<string, ToolCategoryIcon> = new Map([
  ['shell', { name: 'terminal', color: 'var(--text-tertiary)' }],
  ['file_read', { name: 'file', color: 'var(--text-tertiary)' }],
  ['file_write', { name: 'file', color: 'var(--text-success)' }],
  ['file_edit', { name: 'edit', color: 'var(--text-warning)' }],
  ['web_search', { name: 'search', color: 'var(--text-info)' }],
  ['web_fetch', { name: 'globe', color: 'var(--text-info)' }],
  ['api_call', { name: 'bolt', color: 'var(--ai-accent)' }],
  ['code_exec', { name: 'chevronRight', color: 'var(--text-success)' }],
  ['mcp', { name: 'network', color: 'var(--ai-accent)' }],
]);

export function ToolIcon({ category }: { category: string }) {
  // `category` can be any string, so the lookup may miss. Without the fallback, destructuring
  // undefined would throw.
  const { name, color } = TOOL_CATEGORY_ICONS.get(category) ?? UNKNOWN;
  return <AppIcon name={name} size={16} color={color} />;
}
