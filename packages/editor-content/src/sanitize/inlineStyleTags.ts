import { type CssSpecificity, compareSpecificity, getCssSpecificity } from './cssSpecificity.ts';
import { sanitizeCssText } from './sanitizeCssText.ts';

interface Declaration {
  value: string;
  important: boolean;
  specificity: CssSpecificity;
}

/** The elements that a selector's declarations land on. Throws for an invalid selector. */
export function getSelectorMatchesForInline(
  doc: Document,
  selector: string,
  specificity: CssSpecificity,
): [HTMLElement, CssSpecificity][] {
  const matches = [...doc.body.querySelectorAll<HTMLElement>(selector)].map(
    (element): [HTMLElement, CssSpecificity] => [element, specificity],
  );
  // The body itself is not returned, so its rules act through the top-level elements.
  if (doc.body.matches(selector) || doc.documentElement.matches(selector)) {
    for (const child of doc.body.querySelectorAll<HTMLElement>(':scope > *')) {
      matches.push([child, [0, 0, 0]]);
    }
  }
  return matches;
}

function splitSelectorList(list: string): string[] {
  return list.match(/(?:\\.|"[^"]*"|'[^']*'|\([^)]*\)|[^,])+/gs)?.map((item) => item.trim()) ?? [];
}

function findMatches(
  doc: Document,
  selector: string,
  keepBody: boolean,
): [HTMLElement, CssSpecificity][] {
  try {
    const specificity = getCssSpecificity(selector);
    if (!keepBody) return getSelectorMatchesForInline(doc, selector, specificity);
    const isOnPage = doc.body.matches(selector) || doc.documentElement.matches(selector);
    return [
      ...(isOnPage ? [doc.body] : []),
      ...doc.body.querySelectorAll<HTMLElement>(selector),
    ].map((element) => [element, specificity]);
  } catch {
    // Mail is full of vendor selectors; one of them must not cost the rest of the sheet.
    return [];
  }
}

type MatchesMedia = (query: string) => boolean;

interface InlineOptions {
  keepResourceUrls?: boolean;
  /** The body element stays, so its rules act on itself rather than on what it contains. */
  keepBody?: boolean;
  /** Whether a media query holds where the mail is read. */
  matchesMedia?: MatchesMedia;
  /** Returns the value of a property that is set by a CSS variable, which few mail programs know. */
  resolveValue?: (element: HTMLElement, property: string) => string;
}

/** Conditions that describe the reader rather than the page. */
const readerCondition = /prefers|print|hover|pointer|resolution/i;

/** An inline style can't express a condition, so what holds now is kept. */
function holds(rule: CSSRule, matchesMedia: MatchesMedia): boolean {
  if (rule instanceof CSSMediaRule) {
    const { mediaText } = rule.media;
    return !readerCondition.test(mediaText) && matchesMedia(mediaText);
  }
  if (rule instanceof CSSSupportsRule) return CSS.supports(rule.conditionText);
  return rule instanceof CSSLayerBlockRule;
}

const listStyleRules = (rules: CSSRuleList, matchesMedia: MatchesMedia): CSSStyleRule[] =>
  [...rules].flatMap((rule) => {
    if (rule instanceof CSSStyleRule) return rule;
    return rule instanceof CSSGroupingRule && holds(rule, matchesMedia)
      ? listStyleRules(rule.cssRules, matchesMedia)
      : [];
  });

function readStyleRules(css: string, matchesMedia: MatchesMedia): CSSStyleRule[] {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css);
  return listStyleRules(sheet.cssRules, matchesMedia);
}

function wins(next: Declaration, current: Declaration | undefined): boolean {
  if (!current) return true;
  if (next.important !== current.important) return next.important;
  return compareSpecificity(next.specificity, current.specificity) >= 0;
}

/**
 * Moves the rules of a document's style elements onto the elements and removes the style elements.
 * An element's own inline declaration wins unless only the rule is important.
 */
export function inlineStyleTags(
  doc: Document,
  {
    keepResourceUrls = false,
    keepBody = false,
    matchesMedia = (query) => matchMedia(query).matches,
    resolveValue,
  }: InlineOptions = {},
): void {
  const styleElements = [...doc.querySelectorAll('style')];
  const rules = styleElements.flatMap((element) =>
    readStyleRules(sanitizeCssText(element.textContent, keepResourceUrls), matchesMedia),
  );
  for (const element of styleElements) element.remove();

  const cascades = new Map<HTMLElement, Map<string, Declaration>>();
  for (const { selectorText, style } of rules) {
    const declarations = [...style].map((property) => ({
      property,
      value: style.getPropertyValue(property),
      important: style.getPropertyPriority(property) === 'important',
    }));
    for (const selector of splitSelectorList(selectorText)) {
      for (const [element, specificity] of findMatches(doc, selector, keepBody)) {
        const cascade = cascades.get(element) ?? new Map<string, Declaration>();
        cascades.set(element, cascade);
        for (const { property, value, important } of declarations) {
          const declaration = { value, important, specificity };
          if (wins(declaration, cascade.get(property))) cascade.set(property, declaration);
        }
      }
    }
  }

  for (const [element, cascade] of cascades) {
    const { style } = element;
    for (const [property, { value, important }] of cascade) {
      const overrides = important && !style.getPropertyPriority(property);
      if (!overrides && style.getPropertyValue(property)) continue;
      // A shorthand with a variable leaves its properties without a value.
      const isVariable = !value || value.includes('var(');
      style.setProperty(property, (isVariable && resolveValue?.(element, property)) || value);
    }
  }
  if (!resolveValue) return;
  for (const element of doc.body.querySelectorAll<HTMLElement>('[style*="var("]')) {
    const { style } = element;
    for (const property of [...style]) {
      const value = style.getPropertyValue(property);
      if (value && !value.includes('var(')) continue;
      style.setProperty(
        property,
        resolveValue(element, property),
        style.getPropertyPriority(property),
      );
    }
  }
}
