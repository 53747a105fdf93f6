import type { Page } from 'playwright-core';
import { readCatalogues } from '../../../scripts/translations/catalogueSets.ts';

/** The texts of a language; `{{name}}` and `{0}` stand for any value. */
type LanguageTexts = { translated: string[]; english: string[] };

/** `english` has the texts that a translation replaces, and that no other translation equals. */
function readTexts(language: string): LanguageTexts {
  const catalogues = readCatalogues(language);
  if (language === 'en')
    return { translated: catalogues.flatMap((set) => Object.values(set.english)), english: [] };
  const translated = new Set(catalogues.flatMap((set) => Object.values(set.translated)));
  const replaced = catalogues.flatMap((set) =>
    Object.entries(set.english).flatMap(([key, text]) =>
      set.translated[key] === text ? [] : text,
    ),
  );
  return {
    translated: [...translated],
    english: [...new Set(replaced)].filter((text) => !translated.has(text)),
  };
}

/**
 * Runs in the page and returns the search for faults. Content, such as a subject, is recognised by
 * not being in the catalogue.
 */
function createSearch({ translated, english }: LanguageTexts): () => string[] {
  // The client adds word joiners to its texts.
  const normalize = (text: string) =>
    text
      .replace(/\u2060/g, '')
      .replace(/\s+/g, ' ')
      .trim();
  const createMatcher = (texts: string[], minLetters: number) => {
    const exact = new Set<string>();
    const patterns: RegExp[] = [];
    for (const text of texts) {
      const plain = normalize(text.replace(/<\/?\w+\/?>/g, ''));
      const parts = plain.split(/\{\{[^}]*\}\}|\{\d+\}/);
      if (parts.length === 1) exact.add(plain);
      else if (parts.join('').replace(/\P{L}/gu, '').length >= minLetters)
        patterns.push(new RegExp(`^${parts.map((part) => RegExp.escape(part)).join('.*')}$`, 'u'));
    }
    const known = new Map<string, boolean>();
    return (text: string) => {
      let isKnown = known.get(text);
      if (isKnown === undefined) {
        isKnown = exact.has(text) || patterns.some((pattern) => pattern.test(text));
        known.set(text, isKnown);
      }
      return isKnown;
    };
  };
  // The content is in English, and would match patterns such as "{{name}} for {{time}}".
  const isTranslated = createMatcher(translated, english.length > 0 ? 2 : 12);
  /** Texts without a gap say what a row or button is about; those with one may hold a long name. */
  const isLabel = createMatcher(
    translated.filter((text) => !/\{\{|\{\d/.test(text)),
    0,
  );
  const isInEnglish = createMatcher(english, 12);
  const isEnglish = (text: string) => isInEnglish(text) && !isTranslated(text);

  const isShown = (element: Element) =>
    element.checkVisibility({ opacityProperty: true, visibilityProperty: true });
  /** What cuts off a box, and whether the user can scroll there: down a list, or sideways. */
  const clip = (element: Element, box: DOMRect) => {
    // The page itself cuts off nothing but what is outside of the window.
    for (
      let parent: Element | null = element;
      parent && parent !== document.body;
      parent = parent.parentElement
    ) {
      const { overflowX, overflowY, position } = getComputedStyle(parent);
      const edge = parent.getBoundingClientRect();
      const isCutX = box.right > edge.right + 1.5 || box.left < edge.left - 1.5;
      const isCutY = box.bottom > edge.bottom + 3 || box.top < edge.top - 3;
      const scrolls = (value: string) => value === 'auto' || value === 'scroll';
      if (isCutY && scrolls(overflowY)) return { edge, scroll: 'down' };
      if (isCutX && scrolls(overflowX)) return { edge, scroll: 'sideways' };
      if ((isCutX && overflowX !== 'visible') || (isCutY && overflowY !== 'visible'))
        return { edge };
      if (position === 'fixed') break;
    }
    return undefined;
  };
  /**
   * A tooltip is enough for names and subjects, for tabs, which shrink as more are opened, and for the
   * folder in a mail's row.
   */
  const mayBeCutOff = (element: Element, text: string) =>
    hasFullTitle(element, text) &&
    (!isLabel(text) || element.closest('[role="tab"], [data-mail-id]') !== null);
  const hasFullTitle = (element: Element, text: string) =>
    element.closest('[data-overflow-tooltip]') !== null ||
    [element, element.parentElement, element.parentElement?.parentElement].some((one) =>
      normalize(one?.getAttribute('title') ?? '').includes(text),
    );

  return () => {
    const faults = new Set<string>();
    // Texts.
    type Placed = { element: Element; text: string; box: DOMRect };
    const placed: Placed[] = [];
    const range = document.createRange();
    const nodes = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (nodes.nextNode()) {
      const node = nodes.currentNode;
      const element = node.parentElement;
      const text = normalize(node.textContent ?? '');
      if (!element || !/\p{L}/u.test(text) || !isShown(element)) continue;
      const whole = normalize(element.textContent ?? '');
      if (isEnglish(text) || isEnglish(whole)) faults.add(`English: ${text}`);
      range.selectNodeContents(node);
      const box = range.getBoundingClientRect();
      // Texts for screen readers are a pixel in size.
      if (box.width < 2 || element.clientWidth === 1) continue;
      const clipping = clip(element, box);
      if (clipping) {
        const { edge, scroll } = clipping;
        // Such as a hint that opens only now and then.
        const isHidden =
          !scroll && (box.top >= edge.bottom - 1 || box.left >= edge.right - 1 || edge.width <= 1);
        if (isHidden || scroll === 'down') continue;
        if (!isTranslated(text) && !isTranslated(whole)) continue;
        // The bar of tabs scrolls once it is full.
        const isFine = scroll ? element.closest('[role="tab"]') : mayBeCutOff(element, text);
        if (!isFine) faults.add(`cut off: ${text}`);
        continue;
      }
      if (
        box.right > innerWidth + 1 ||
        box.left < -1 ||
        box.bottom > innerHeight + 4 ||
        box.top < -1
      )
        faults.add(`outside of the window: ${text}`);
      const control = element.closest('button, [role="button"], a')?.getBoundingClientRect();
      if (control && (box.left < control.left - 1 || box.right > control.right + 1))
        faults.add(`larger than its button: ${text}`);
      // Such as a label that runs into the field next to it.
      const { display, overflowX } = getComputedStyle(element);
      const canRunOver = display !== 'inline' && overflowX === 'visible';
      if (
        canRunOver &&
        box.right > element.getBoundingClientRect().right + 1 &&
        isTranslated(whole)
      )
        faults.add(`larger than its place: ${text}`);
      placed.push({ element, text, box });
    }

    // Attributes.
    for (const element of document.querySelectorAll('[aria-label], [title], [placeholder]')) {
      if (!isShown(element)) continue;
      for (const name of ['aria-label', 'title', 'placeholder']) {
        const text = normalize(element.getAttribute(name) ?? '');
        if (text && isEnglish(text)) faults.add(`English ${name}: ${text}`);
      }
      if (!(element instanceof HTMLInputElement) || element.value || !element.placeholder) continue;
      const canvas = new OffscreenCanvas(1, 1).getContext('2d');
      const style = getComputedStyle(element);
      if (!canvas) continue;
      canvas.font = style.font;
      const room =
        element.clientWidth -
        Number.parseFloat(style.paddingLeft) -
        Number.parseFloat(style.paddingRight);
      if (room > 4 && canvas.measureText(element.placeholder).width > room + 1.5)
        faults.add(`cut off placeholder: ${element.placeholder}`);
    }

    for (const more of document.querySelectorAll('.ant-tabs-nav-more'))
      if (more.clientWidth > 0 && isShown(more))
        faults.add(
          `tabs in a menu: ${normalize(more.parentElement?.parentElement?.textContent ?? '')}`,
        );

    // Controls and texts on top of each other.
    const controls = [
      ...document.querySelectorAll('button, a[href], input, [role="button"], [role="combobox"]'),
    ].filter((element) => isShown(element) && element.clientWidth > 4);
    const items = placed.concat(
      controls.flatMap((element) => {
        const box = element.getBoundingClientRect();
        const clipping = clip(element.parentElement ?? element, box);
        const text = element.getAttribute('aria-label') ?? normalize(element.textContent ?? '');
        if (clipping?.scroll === 'sideways') faults.add(`cut off: ${text}`);
        if (clipping) return [];
        if (box.right > innerWidth + 1 || box.left < -1)
          faults.add(`outside of the window: ${text}`);
        for (const icon of element.querySelectorAll('svg, img')) {
          const { left, right, width } = icon.getBoundingClientRect();
          if (width > 0 && isShown(icon) && (left < box.left - 1 || right > box.right + 1))
            faults.add(`icon larger than its button: ${text}`);
        }
        return { element, text, box };
      }),
    );
    items.sort((a, b) => a.box.top - b.box.top);
    for (const [index, a] of items.entries()) {
      for (let next = index + 1; next < items.length; next++) {
        const b = items[next];
        if (!b || b.box.top >= a.box.bottom - 4) break;
        const left = Math.max(a.box.left, b.box.left);
        const right = Math.min(a.box.right, b.box.right);
        const bottom = Math.min(a.box.bottom, b.box.bottom);
        if (right - left < 4 || bottom - b.box.top < 5) continue;
        if (a.element.contains(b.element) || b.element.contains(a.element)) continue;
        // The value of a select lies over its input.
        const select = a.element.closest('.ant-select');
        if (select && select === b.element.closest('.ant-select')) continue;
        // What lies below a menu or dialog is covered on purpose.
        const x = (left + right) / 2;
        const y = (b.box.top + bottom) / 2;
        const stack = document.elementsFromPoint(x, y);
        const [indexA, indexB] = [stack.indexOf(a.element), stack.indexOf(b.element)];
        if (indexA < 0 || indexB < 0) continue;
        const between = stack.slice(0, Math.max(indexA, indexB));
        const isOpaque = between.some((one) => {
          const { backgroundColor, backgroundImage } = getComputedStyle(one);
          return backgroundImage !== 'none' || !/^rgba\(.*, 0(\.\d+)?\)$/.test(backgroundColor);
        });
        if (!isOpaque && [a, b].every(({ text }) => isTranslated(text)))
          faults.add(`overlap: ${a.text} | ${b.text}`);
      }
    }
    return [...faults];
  };
}

/**
 * Finds texts that are cut off, cover each other, leave the window or are still English, and icons
 * that run over the edge of their button.
 */
export async function createFaultFinder(
  page: Page,
  language: string,
): Promise<() => Promise<string[]>> {
  const search = await page.evaluateHandle(createSearch, readTexts(language));
  return () => search.evaluate((find) => find());
}
