const elementsPerStep = 1000;
const maxSplitDepth = 12;
export const waitingAttribute = 'data-mail-waiting';

/** Hiding parts of a line or a row would lay the rest of it out anew with every step. */
const hideable =
  'div, p, table, tbody, tr, ul, ol, li, dl, pre, blockquote, center, section, article, h1, h2, h3, h4, h5, h6, hr';

/** Styles that could tell whether a row group has been divided. */
const positionalStyles = /:(?:nth|first|last|only)-|[+~]|tbody/i;

/**
 * A new row lays out all of its row group anew, but no other group. So this divides long groups
 * wherever nobody can see it.
 */
function divideRowGroups(body: Element): void {
  const { ownerDocument } = body;
  const styles = [...ownerDocument.querySelectorAll('style')].map((sheet) => sheet.textContent);
  if (positionalStyles.test(styles.join())) return;
  for (const group of body.querySelectorAll('table:not([rules]) > tbody')) {
    const isPlain = group.attributes.length === 0 && !group.querySelector('[rowspan]');
    if (!isPlain || group.getElementsByTagName('*').length <= elementsPerStep) continue;
    let [current, size] = [group, 0];
    for (const row of [...group.children]) {
      const rowSize = row.getElementsByTagName('*').length + 1;
      if (size > 0 && size + rowSize > elementsPerStep) {
        const next = ownerDocument.createElement('tbody');
        current.after(next);
        [current, size] = [next, 0];
      }
      if (current !== group) current.append(row);
      size += rowSize;
    }
  }
}

/**
 * Neighbouring blocks that hold about `elementsPerStep` elements together, in document order. Where
 * a long row group stays whole, the steps grow with it.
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
      const isRow = element.matches('tr');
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
  divideRowGroups(body);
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
