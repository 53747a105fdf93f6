import { parseInertHtml } from 'corvane-utils/dom';

/** Cheap to find, and part of nearly everything that hides. */
const mayHide =
  /<style|display|visibility|opacity|font|position|text-indent|margin|transform|overflow|clip|hidden/i;
/** What they contain is no part of the text, or could act in the frame. */
const ignoredElements =
  'style, script, template, noscript, title, meta, base, link, iframe, frame, object, embed, svg, select, datalist';
/** The fields of a form can take the place of its properties, such as "parentElement". */
const formTag = /<(\/?)form(?=[\s/>])/gi;
const usualReadingWidth = 800;
const policy = "default-src 'none'; style-src 'unsafe-inline'";

/**
 * The HTML without the text that its author hides from the reader: quoted inside other styles, it
 * could come to light.
 */
export function withoutHiddenContent(html: string): string {
  if (!mayHide.test(html)) return html;
  const source = parseInertHtml(html.replace(formTag, '<$1div'));
  const hidden = findHiddenNodes(source);
  if (hidden.length === 0) return html;
  for (const node of hidden) node.remove();
  return source.documentElement.outerHTML;
}

/** Lays a copy out as wide as the reading pane is, in a frame where nothing loads or runs. */
function findHiddenNodes(source: Document): ChildNode[] {
  const frame = document.createElement('iframe');
  frame.sandbox.value = 'allow-same-origin';
  frame.inert = true;
  const readingPane = document.querySelector('[data-mail-body="html"]');
  const width = readingPane?.clientWidth || usualReadingWidth;
  frame.style.cssText = `position: fixed; left: -9999px; width: ${width}px; height: 1000px; border: 0; color-scheme: light`;
  document.body.append(frame);
  try {
    const { contentDocument: target } = frame;
    if (!target) return [];
    target.open();
    target.write(`<!DOCTYPE html><meta http-equiv="Content-Security-Policy" content="${policy}">`);
    target.close();
    const elements = [...source.body.querySelectorAll('*')];
    const copy = target.importNode(source.documentElement, true);
    const copies = [...(copy.querySelector('body')?.querySelectorAll<HTMLElement>('*') ?? [])];
    for (const element of copy.querySelectorAll(ignoredElements)) {
      if (element.localName !== 'style') element.remove();
    }
    for (const details of copy.querySelectorAll('details')) details.open = true;
    target.documentElement.replaceWith(copy);

    const shown = new Set<Element>();
    const withHiddenText = new Set<Element>();
    const clipped = new Map<Element, boolean>();
    for (const element of copies) {
      if (!element.isConnected || element.localName === 'style' || !hasOwnText(element)) continue;
      if (!isShown(element, clipped)) {
        withHiddenText.add(element);
        continue;
      }
      for (
        let each: Element | null = element;
        each && !shown.has(each);
        each = each.parentElement
      ) {
        shown.add(each);
      }
    }
    return elements.flatMap((element, index): ChildNode[] => {
      const copied = copies[index];
      if (!copied?.isConnected || !hasText(copied)) return [];
      if (!shown.has(copied)) return [element];
      // Something inside it is shown.
      return withHiddenText.has(copied) ? [...element.childNodes].filter(isText) : [];
    });
  } finally {
    frame.remove();
  }
}

const hasText = ({ textContent }: Element) => /\S/.test(textContent);

const isText = (node: Node) => node.nodeType === Node.TEXT_NODE && /\S/.test(node.nodeValue ?? '');
const hasOwnText = (element: Element) => [...element.childNodes].some(isText);

function isShown(element: HTMLElement, clipped: Map<Element, boolean>): boolean {
  if (!element.checkVisibility({ opacityProperty: true, visibilityProperty: true })) return false;
  const view = element.ownerDocument.defaultView;
  if (!view || Number.parseFloat(view.getComputedStyle(element).fontSize) < 2) return false;
  const range = element.ownerDocument.createRange();
  range.selectNodeContents(element);
  const { right, bottom } = range.getBoundingClientRect();
  return (
    right + view.scrollX > 0 && bottom + view.scrollY > 0 && !isClipped(element, view, clipped)
  );
}

/** A box without height or width shows nothing of what it contains. */
function isClipped(element: HTMLElement, view: Window, known: Map<Element, boolean>): boolean {
  const path: HTMLElement[] = [];
  let box: HTMLElement | null = element;
  let result: boolean | undefined;
  for (; box && result === undefined; box = box.parentElement) {
    result = known.get(box);
    path.push(box);
    if (result !== undefined || (box.clientHeight > 1 && box.clientWidth > 1)) continue;
    const { overflow, display } = view.getComputedStyle(box);
    // Inline elements have no size of their own.
    if (display !== 'inline' && /hidden|clip/.test(overflow)) result = true;
  }
  for (const each of path) known.set(each, result ?? false);
  return result ?? false;
}
