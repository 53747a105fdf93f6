import type { HtmlPreprocessor } from './htmlPreprocessor.ts';

const listSelector = 'ul, ol';
const isItemOrList = (node: Node) => node instanceof Element && node.matches('li, ul, ol');

const isBlank = (node: Node) =>
  !(node instanceof Element) && (!(node instanceof Text) || !/[^ \t\r\n\f]/.test(node.data));

/** Whether a child of a list, such as a `font`, has items of that list in it. */
const holdsItems = (node: Node): node is Element =>
  node instanceof Element &&
  [...node.querySelectorAll('li')].some((item) => {
    const list = item.parentElement?.closest(listSelector);
    return !list || !node.contains(list);
  });

function wrapLooseContent(parent: Element): void {
  let loose: ChildNode[] = [];

  function wrap(): void {
    const [first] = loose;
    if (first && !loose.every(isBlank)) {
      const item = parent.ownerDocument.createElement('li');
      item.style.display = 'block';
      first.before(item);
      item.append(...loose);
    }
    loose = [];
  }

  for (const child of [...parent.childNodes]) {
    if (isItemOrList(child)) wrap();
    else if (holdsItems(child)) {
      wrap();
      wrapLooseContent(child);
    } else loose.push(child);
  }
  wrap();
}

/**
 * Makes items without a marker of what is in a list, but in none of its items. The core would end the list
 * there, and take it for a line between two lists.
 */
export const looseListContentPreprocessor: HtmlPreprocessor = {
  preprocess(doc) {
    for (const list of doc.body.querySelectorAll(listSelector)) wrapLooseContent(list);
  },
};
