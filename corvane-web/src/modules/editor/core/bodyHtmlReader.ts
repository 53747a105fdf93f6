import { isElement, isText } from './nodeTypes.ts';

/** From this many children on, an element's HTML is put together from theirs. */
const manyChildren = 8;

/** Beyond this, looking at each change costs more than reading the whole body again. */
const manyChanges = 2000;

/** What HTML writes in another way than the text itself. */
const escapedSign = /[&<>\u00a0]/;

/**
 * Makes the element's `innerHTML` cheap to read again and again, as the core does for its undo steps
 * with almost every word: only what has changed since is serialised.
 */
export function speedUpHtmlReads(root: HTMLElement): () => void {
  let htmlByElement = new WeakMap<Node, string>();
  const scratch = root.ownerDocument.createElement('div');

  function forgetChanged(records: readonly MutationRecord[]) {
    if (records.length > manyChanges) {
      htmlByElement = new WeakMap();
      return;
    }
    for (const { target, addedNodes } of records) {
      for (let node: Node | null = target; node && node !== root; node = node.parentNode) {
        htmlByElement.delete(node);
      }
      // What was removed and put back may have changed in between, unobserved.
      for (const added of addedNodes) {
        if (!isElement(added)) continue;
        htmlByElement.delete(added);
        for (const element of added.getElementsByTagName('*')) htmlByElement.delete(element);
      }
    }
  }

  const readChildren = (parent: Element) => {
    let html = '';
    for (let child = parent.firstChild; child; child = child.nextSibling) html += readNode(child);
    return html;
  };

  function readLargeElement(element: HTMLElement) {
    const { outerHTML } = element.cloneNode(false) as HTMLElement;
    const end = outerHTML.lastIndexOf('</');
    return outerHTML.slice(0, end) + readChildren(element) + outerHTML.slice(end);
  }

  function readNode(node: Node): string {
    // A paragraph may have a text for each of thousands of lines.
    if (isText(node) && !escapedSign.test(node.data)) return node.data;
    if (!isElement(node)) {
      scratch.replaceChildren(node.cloneNode());
      return scratch.innerHTML;
    }
    const known = htmlByElement.get(node);
    if (known !== undefined) return known;
    const html = node.childElementCount < manyChildren ? node.outerHTML : readLargeElement(node);
    htmlByElement.set(node, html);
    return html;
  }

  const observer = new MutationObserver(forgetChanged);
  observer.observe(root, { subtree: true, childList: true, characterData: true, attributes: true });
  const native = Object.getOwnPropertyDescriptor(Element.prototype, 'innerHTML');
  Object.defineProperty(root, 'innerHTML', {
    configurable: true,
    get() {
      forgetChanged(observer.takeRecords());
      return readChildren(root);
    },
    set: (html: string) => native?.set?.call(root, html),
  });
  return () => {
    observer.disconnect();
    Reflect.deleteProperty(root, 'innerHTML');
  };
}
