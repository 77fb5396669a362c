const CONTENT_SECURITY_POLICY = [
  "default-src 'none'",
  "script-src 'none'",
  "connect-src 'none'",
  'img-src data:',
  "style-src 'unsafe-inline'",
  "font-src 'none'",
  "media-src 'none'",
  "frame-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
  "object-src 'none'",
].join('; ');

const STYLE = `
html, body { width: 100%; height: 100%; margin: 0; overflow: hidden; background: transparent; }
img { display: block; width: 100%; height: 100%; object-fit: contain; }`;

/** Returns a document that shows a sanitized drawing as an image. In an image, nothing can run or load. */
export function buildSvgPreviewDocument(svg: string): string {
  return (
    '<!doctype html><html><head><meta charset="utf-8">' +
    `<meta http-equiv="content-security-policy" content="${CONTENT_SECURITY_POLICY}">` +
    `<style>${STYLE}</style></head>` +
    `<body><img src="data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}" alt=""></body></html>`
  );
}
