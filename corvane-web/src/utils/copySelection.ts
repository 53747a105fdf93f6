function isInEditor(target: EventTarget | null): boolean {
  const element = target instanceof Text ? target.parentElement : target;
  return (
    element instanceof HTMLElement &&
    (element.isContentEditable || element.matches('input, textarea'))
  );
}

/** Alone, the text in these would not be what was copied: a bold word, or lines of code. */
const formats = 'a, b, strong, i, em, u, s, span, font, pre, code';
/** Nor would the items and cells in these. */
const structures = 'ul, ol, tr, tbody, thead, table';

/** A detached copy of what is selected in `root`, with the formats, lists and tables around it. */
export function cloneSelected(range: Range, root: Element): HTMLElement {
  const { commonAncestorContainer: common } = range;
  const holder = document.createElement('div');
  holder.append(document.importNode(range.cloneContents(), true));
  const inner = common.nodeType === Node.ELEMENT_NODE ? (common as Element) : common.parentElement;
  let isInItem = false;
  for (let parent = inner; parent && parent !== root; parent = parent.parentElement) {
    // A word of an item or cell needs no list or table.
    isInItem ||= parent.matches('li, td, th');
    if (!parent.matches(isInItem ? formats : `${formats}, ${structures}`)) continue;
    const wrapper = document.importNode(parent);
    wrapper.append(...holder.childNodes);
    holder.append(wrapper);
  }
  return holder;
}

function readFormatted(selection: Selection, root: Element): string {
  const content = cloneSelected(selection.getRangeAt(0), root);
  for (const element of content.querySelectorAll('[class]')) element.removeAttribute('class');
  return content.innerHTML;
}

/**
 * Copies the text of the page that is selected. The browser would add the colors of the theme, which a mail
 * would keep. From `formatted`, lists, links and inline styles are copied, too.
 */
export function copySelection(event: ClipboardEvent, formatted?: Element): void {
  const selection = document.getSelection();
  const text = selection?.toString();
  if (!selection || !text || event.defaultPrevented || isInEditor(event.target)) return;
  event.preventDefault();
  event.clipboardData?.setData('text/plain', text);
  if (formatted) event.clipboardData?.setData('text/html', readFormatted(selection, formatted));
}

/** Drags the same. Links and pictures that are dragged by themselves have a URL. */
export function dragSelection({ dataTransfer, target }: DragEvent, formatted?: Element): void {
  if (!dataTransfer || dataTransfer.types.includes('text/uri-list') || isInEditor(target)) return;
  dataTransfer.clearData('text/html');
  const selection = document.getSelection();
  if (!formatted || !selection || selection.isCollapsed) return;
  dataTransfer.setData('text/html', readFormatted(selection, formatted));
}
