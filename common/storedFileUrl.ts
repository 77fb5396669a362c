/**
 * The host serves the files of messages from here, to the main window only. Not from the origin of the pages, so that
 * an attached document can't act as one of them.
 */
const ORIGIN = 'https://files.quorvanel.internal';

/** The `url` in the row of an attachment whose content is too long to be part of it. */
export const CONTENT_IS_STORED = 'data:';

/** Returns the URL from which the main window loads the content of an attachment when it is needed. */
export function storedFileUrl(messageId: string, fileId: string): string {
  return `${ORIGIN}/${encodeURIComponent(messageId)}/${encodeURIComponent(fileId)}`;
}

export function isStoredFileUrl(url: string): boolean {
  return url.startsWith(`${ORIGIN}/`);
}

/** Also accepts the host's form of these URLs, which begins with `quorvanel://`. Returns null for all others. */
export function parseStoredFileUrl(url: string): { messageId: string; fileId: string } | null {
  const parts = /^(?:https:\/\/files\.quorvanel\.internal|quorvanel:\/\/files)\/([^/?#]+)\/([^/?#]+)$/.exec(url);
  if (!parts) return null;
  const [messageId = '', fileId = ''] = parts.slice(1).map(decodeURIComponent);
  return { messageId, fileId };
}
