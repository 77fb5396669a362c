import { pageStyleRules } from '../../composer/capture/pageStyleRules';
import printRules from './printRules.css?inline';

const KNOWN_LOCALE = /^[a-z]{2}(-[A-Z]{2})?$/;

interface PrintableDocument {
  /** HTML. */
  body: string;
  locale: string;
  fontCss: string;
  /** The source from which the policy lets the font rules load. */
  fontSource?: string;
}

/** Returns a standalone document that contains its own styles and can't run scripts. */
export function buildCommitteePrintableHtml({
  body,
  locale,
  fontCss,
  fontSource = 'data:',
}: PrintableDocument): string {
  const policy = `default-src 'none'; script-src 'none'; img-src data: https: http:; style-src 'unsafe-inline'; font-src ${fontSource}; frame-src 'none'; object-src 'none'; base-uri 'none'`;
  // A style element ends at the first closing tag, even if that is inside a rule.
  const styles = [pageStyleRules(), fontCss, printRules].join('\n').replaceAll('</', '<\\/');
  return `<!DOCTYPE html>
<html lang="${KNOWN_LOCALE.test(locale) ? locale : 'en'}" data-theme="light">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Quorvanel Model Committee</title>
<meta http-equiv="Content-Security-Policy" content="${policy}">
<style>${styles}</style>
</head>
<body>${body}</body>
</html>`;
}
