import * as domUtils from '../../dom/domUtils.ts';
import { isInheritedStyle } from './isInheritedStyle.ts';
import { createStyleGroups } from './styleGroups.ts';

type NameMap = Readonly<Record<string, 1>>;

export interface StyleRule {
  selectorText: string;
  /** The properties that the rule declares, as longhands. */
  styleNameMap: NameMap;
}

export interface StyleTarget {
  node: HTMLElement;
  /** The properties of all rules that match the element. */
  styleNameMap: NameMap;
}

/**
 * Copies what the document's style rules set onto the elements, so that it looks the same without
 * its style elements. Declarations that an element has already win.
 *
 * A sheet has thousands of cells with the same few styles. Each of these is read once, and what has
 * no effect is left out. Nothing here needs a layout.
 */
export function mergeStyle(
  view: Window & typeof globalThis,
  filter: (target: StyleTarget) => boolean = () => true,
  /** Changes a style before it is written to all elements with the same look as this one. */
  change?: (element: HTMLElement, style: CSSStyleDeclaration) => void,
): void {
  const { document } = view;
  const allTargets = collectTargetNodesByStyleMap(document.body, parseInlineStyle(document));
  const getGroup = createStyleGroups(
    document.body,
    new Map(allTargets.map(({ node, styleNameMap }) => [node, styleNameMap])),
  );
  const targets = allTargets.filter(filter);
  const groups = new Map<number, StyleTarget>();
  for (const target of targets) groups.set(getGroup(target.node), target);

  const merged = new Map([...groups].map(([group, target]) => [group, readStyles(target)]));
  const unstyled = readUnstyled(document.body, groups);

  const scratch = document.createElement('span').style;
  const styleTexts = new Map<number, string>();
  for (const [group, { node }] of groups) {
    const mergedCssText = [...(merged.get(group) ?? [])]
      // What has no effect here can still differ from the place where it is pasted.
      .filter(([name, value]) => isInheritedStyle(name) || unstyled.get(group)?.get(name) !== value)
      .map(([name, value]) => `${name}:${value}`);
    // Not every mail client knows the longhands, so the browser joins them.
    scratch.cssText = `${mergedCssText.join(';')};${node.style.cssText}`;
    change?.(node, scratch);
    styleTexts.set(group, scratch.cssText);
  }
  for (const { node } of targets) {
    const styleText = styleTexts.get(getGroup(node));
    if (styleText) node.setAttribute('style', styleText);
  }
}

/** The computed values. Unlike used ones they keep `auto` and percentages. */
function readStyles({ node, styleNameMap }: StyleTarget): Map<string, string> {
  const styles = node.computedStyleMap();
  const read = (name: string) => styles.get(name)?.toString() ?? '';
  return new Map(
    Object.keys(styleNameMap).map((name) => {
      const value = read(name);
      if (name === 'text-align') return [name, domUtils.transTextAlign(value)];
      if (name !== 'line-height' || !value.endsWith('px')) return [name, value];
      // Lines that don't grow with their letters overlap as soon as the font size is changed.
      const ratio = Number.parseFloat(value) / Number.parseFloat(read('font-size'));
      return [name, String(Number(ratio.toFixed(2)))];
    }),
  );
}

const maxLevels = 6;

/**
 * What the elements would look like without the rules. In a shadow tree the document's style sheets
 * have no effect, and copies of a few elements are read faster than a document without its rules.
 */
function readUnstyled(
  body: HTMLElement,
  groups: ReadonlyMap<number, StyleTarget>,
): Map<number, Map<string, string>> {
  const host = domUtils.append(body, body.ownerDocument.createElement('div'));
  const shadow = host.attachShadow({ mode: 'open' });
  const copies = [...groups].map(([group, { node, styleNameMap }]) => {
    const copy = node.cloneNode() as HTMLElement;
    let outermost = copy;
    // What browsers set by themselves depends on the nearest elements at most, such as the table.
    let parent = node.parentElement;
    for (let level = 0; level < maxLevels && parent && parent !== body; level++) {
      const parentCopy = parent.cloneNode() as HTMLElement;
      parentCopy.append(outermost);
      outermost = parentCopy;
      parent = parent.parentElement;
    }
    shadow.append(outermost);
    return [group, { node: copy, styleNameMap }] as const;
  });
  const styles = new Map(copies.map(([group, target]) => [group, readStyles(target)]));
  host.remove();
  return styles;
}

/** The plain rules of a document's style elements. Those that depend on a condition are left out. */
export function parseInlineStyle(document: Document): StyleRule[] {
  const rules = domUtils
    .find(document, 'style', true)
    .flatMap((element) => [...((element as HTMLStyleElement).sheet?.cssRules ?? [])]);
  return rules.flatMap((rule) => {
    if (rule.type !== CSSRule.STYLE_RULE) return [];
    const { selectorText, style } = rule as CSSStyleRule;
    const names = [...style].map((name) => [name, 1] as const);
    return names.length > 0 ? [{ selectorText, styleNameMap: Object.fromEntries(names) }] : [];
  });
}

export function collectTargetNodesByStyleMap(
  body: HTMLElement,
  rules: readonly StyleRule[],
): StyleTarget[] {
  const targets = new Map<HTMLElement, StyleTarget>();
  for (const { selectorText, styleNameMap } of rules) {
    // Elements that the same rules match share one map.
    const mergedMaps = new Map<object | undefined, NameMap>();
    for (const node of findMatches(body, selectorText)) {
      const earlier = targets.get(node)?.styleNameMap;
      const merged = mergedMaps.get(earlier) ?? { ...earlier, ...styleNameMap };
      mergedMaps.set(earlier, merged);
      targets.set(node, { node, styleNameMap: merged });
    }
  }
  return [...targets.values()];
}

function findMatches(body: HTMLElement, selector: string): HTMLElement[] {
  try {
    return domUtils.find(body, selector, true);
  } catch {
    // Office and other browsers have selectors of their own.
    return [];
  }
}
