// Font URLs contain semicolons, so one in quotes or parentheses does not end the rule.
const importRule = /@import\b(?:"[^"]*"|'[^']*'|\([^()]*\)|[^;])*(?:;|$)/gi;
const resourceReference = /url\s*\([^)]*\)?/gi;
const dataReference = /^url\s*\(\s*["']?data:/i;
const fontFaceRule = /@font-face\s*\{[^}]*\}?/gi;

/** Removes what would make a style sheet load something: imports, fonts and resource URLs. */
export function sanitizeCssText(css: string, keepResourceUrls = false): string {
  return css
    .replace(importRule, '')
    .replace(resourceReference, (url) =>
      keepResourceUrls || dataReference.test(url) ? url : 'none',
    )
    .replace(fontFaceRule, '');
}
