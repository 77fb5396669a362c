/**
 * The modules that the main window shows first: its own, and the screens that `src/shell/screens.ts` loads immediately.
 */
const FIRST_SHOWN =
  /\/src\/(main\/(bootstrapRenderer|mainWindow)|workspace\/conversation\/(WelcomeScreen|BlankChatView))\.tsx?$/;

/**
 * Adds preload links for the files of the main window to the document, so that they load in parallel while the first
 * frame is drawn. The links don't apply to small windows: the popups show the same document, but need few of its files.
 * @type {import('vite').Plugin}
 */
export const preloadMainWindow = {
  name: 'preload-main-window',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(_html, { bundle = {} }) {
      /** @type {Set<string>} */
      const scripts = new Set();
      /** @type {Set<string>} */
      const styles = new Set();
      /** @param {string} name */
      function add(name) {
        const file = bundle[name];
        if (file?.type !== 'chunk' || scripts.has(name)) return;
        scripts.add(name);
        for (const style of file.viteMetadata?.importedCss ?? []) styles.add(style);
        file.imports.forEach(add);
      }
      for (const file of Object.values(bundle)) {
        if (file.type === 'chunk' && file.moduleIds.some((id) => FIRST_SHOWN.test(id))) add(file.fileName);
      }
      return [
        ...[...scripts].map((name) => createLink(name, { rel: 'modulepreload' })),
        ...[...styles].map((name) => createLink(name, { rel: 'preload', as: 'style' })),
      ];
    },
  },
};

/**
 * @param {string} name
 * @param {Record<string, string>} purpose
 * @returns {import('vite').HtmlTagDescriptor}
 */
function createLink(name, purpose) {
  const attrs = { ...purpose, crossorigin: true, href: `/${name}`, media: '(min-width: 800px)' };
  return { tag: 'link', attrs, injectTo: 'head' };
}
