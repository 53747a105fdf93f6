/** What the author wrote for paper stays, and nobody wants the dark version there. */
const decidedByPaper = /\bprint\b|prefers-color-scheme/i;

function decideNow(media: MediaList): void {
  const { mediaText } = media;
  if (!mediaText || decidedByPaper.test(mediaText)) return;
  media.mediaText = matchMedia(mediaText).matches ? 'all' : 'not all';
}

function decideRules(rules: CSSRuleList): void {
  for (const rule of rules) {
    if (rule instanceof CSSMediaRule) decideNow(rule.media);
    if (rule instanceof CSSGroupingRule) decideRules(rule.cssRules);
  }
}

/**
 * Keeps the layout that a mail has in this window: most newsletters have their columns only on a
 * screen, and paper is narrow enough for their phone layout.
 */
export function keepScreenLayout(sheets: StyleSheetList): void {
  for (const sheet of sheets) {
    decideNow(sheet.media);
    decideRules(sheet.cssRules);
  }
}
