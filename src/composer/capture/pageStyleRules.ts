/** Returns the rules of all style sheets of the page. Of its fonts, an SVG image can only use those of the system. */
export function pageStyleRules(): string {
  return pageRules()
    .filter((rule) => !(rule instanceof CSSFontFaceRule) || !rule.style.getPropertyValue('src').includes('url('))
    .map((rule) => rule.cssText)
    .join('\n');
}

export function pageFontFaces(): CSSFontFaceRule[] {
  return pageRules().filter((rule) => rule instanceof CSSFontFaceRule);
}

function pageRules(): CSSRule[] {
  return [...document.styleSheets].flatMap(rulesOf);
}

function rulesOf(sheet: CSSStyleSheet): CSSRule[] {
  let rules: CSSRuleList;
  try {
    rules = sheet.cssRules;
  } catch {
    // The browser hides the rules of a style sheet from another origin.
    return [];
  }
  return [...rules].flatMap((rule) => {
    if (!(rule instanceof CSSImportRule)) return rule;
    return rule.styleSheet ? rulesOf(rule.styleSheet) : [];
  });
}
