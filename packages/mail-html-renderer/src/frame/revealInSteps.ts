const elementsPerStep = 1000;
const maxSplitDepth = 12;
export const waitingAttribute = 'data-mail-waiting';

/** Hiding parts of a line or a row would lay the rest of it out anew with every step. */
const hideable =
  'div, p, table, tbody, tr, ul, ol, li, dl, pre, blockquote, center, section, article, h1, h2, h3, h4, h5, h6, hr';

/**
 * Neighbouring blocks that hold about `elementsPerStep` elements together, in document order. New
 * rows lay out all of their table anew, so the groups of a long table grow with it.
 */
function groupElements(body: Element): Element[][] {
  const groups: Element[][] = [];
  let size = elementsPerStep;
  let total = 0;

  function visit(parent: Element, depth: number) {
    for (const element of parent.children) {
      const inside = element.getElementsByTagName('*').length;
      if (inside > elementsPerStep && depth < maxSplitDepth) {
        visit(element, depth + 1);
        continue;
      }
      if (!element.matches(hideable)) continue;
      const isRow = element.matches('tbody, tr');
      if (size >= (isRow ? Math.max(elementsPerStep, total / 2) : elementsPerStep)) {
        groups.push([]);
        size = 0;
      }
      groups.at(-1)?.push(element);
      size += inside + 1;
      total += inside + 1;
    }
  }
  visit(body, 0);
  return groups;
}

/**
 * Hides what follows the first `shownElements` elements of a body, because laying out a large body
 * at once would block the page. Each step of the result shows some more.
 */
export function hideRest(body: Element, shownElements: number): Iterator<undefined, void> {
  const shownGroups = Math.ceil(shownElements / elementsPerStep) + 1;
  const hidden = groupElements(body).slice(shownGroups);
  for (const element of hidden.flat()) element.setAttribute(waitingAttribute, '');
  return (function* reveal() {
    for (const group of hidden) {
      for (const element of group) element.removeAttribute(waitingAttribute);
      yield undefined;
    }
  })();
}
