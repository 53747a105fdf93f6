/** Without a size container, the container units refer to the viewport, too. */
const viewportHeightUnit = /\d(?:[sld]?v|cq)(?:h|b|min|max)\b/i;

const usesViewportHeight = (value: string) =>
  viewportHeightUnit.test(value) && viewportHeightUnit.test(value.replace(/url\([^)]*\)?/gi, ''));

function removeFromBlock(style: CSSStyleDeclaration): void {
  for (const property of [...style]) {
    if (usesViewportHeight(style.getPropertyValue(property))) style.removeProperty(property);
  }
}

const hasStyle = (owner: object): owner is { style: CSSStyleDeclaration } => 'style' in owner;
const hasRules = (rule: object): rule is { cssRules: CSSRuleList } => 'cssRules' in rule;

/** The frame is as high as its content, so content sized by the frame would grow without end. */
export function removeViewportHeightDeclarations(rules: CSSRuleList): void {
  for (const rule of rules) {
    if (hasStyle(rule)) removeFromBlock(rule.style);
    if (hasRules(rule)) removeViewportHeightDeclarations(rule.cssRules);
  }
}

export function removeInlineViewportHeight(element: Element): void {
  if (usesViewportHeight(element.getAttribute('style') ?? '') && hasStyle(element)) {
    removeFromBlock(element.style);
  }
}
