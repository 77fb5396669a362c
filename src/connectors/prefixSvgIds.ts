/**
 * Prepares an SVG for use inside the page: sets its size, and prefixes its ids so that they can't clash with other
 * logos.
 */
export function prefixSvgIds(svg: string, size: number, logoId: string): string {
  const prefix = `${logoId.replace(/[^\w-]/g, '')}__`;
  return svg
    .replace(/<\?xml[^>]*\?>/i, '')
    .replace(/<!--[\s\S]*?-->/g, '')
    .replace(/(\sid=["'])/g, `$1${prefix}`)
    .replace(/(url\(["']?#)/g, `$1${prefix}`)
    .replace(/(\s(?:xlink:)?href=["']#)/g, `$1${prefix}`)
    .replace(/<svg\b[^>]*>/i, (tag) => {
      const bare = tag.replace(/\s(?:width|height|style)=(?:"[^"]*"|'[^']*')/gi, '');
      return bare.replace(/^<svg/i, `$& width="${size}" height="${size}" style="display:block"`);
    })
    .trim();
}
