import * as domUtils from '../../dom/domUtils.ts';
import { setListDefaultStyle } from '../dom/lists.ts';

interface WordItem {
  level: number;
  /** The bullet or the number, as Word shows it. */
  marker: string;
}

export type WordLists = ReadonlyMap<HTMLElement, WordItem>;

/**
 * Word writes the items of a list as paragraphs that begin with their number. Returns these
 * paragraphs, and removes the numbers. Run it before anything else changes the styles.
 */
export function takeWordLists(body: HTMLElement): WordLists {
  const items = new Map<HTMLElement, WordItem>();
  for (const paragraph of domUtils.find(body, 'p[style*="mso-list" i]', true)) {
    const level = /mso-list:[^;]*\blevel(\d)/i.exec(paragraph.getAttribute('style') ?? '')?.[1];
    const marker = domUtils.find(paragraph, '[style*="mso-list:Ignore" i]');
    if (!level || !marker) continue;
    items.set(paragraph, { level: Number(level), marker: marker.textContent?.trim() ?? '' });
    marker.remove();
  }
  return items;
}

/** Puts the paragraphs into lists. */
export function buildWordLists(items: WordLists): void {
  /** The open list of each level, the outermost first. */
  let lists: { level: number; list: HTMLElement }[] = [];
  let last: HTMLElement | undefined;
  for (const [paragraph, { level, marker }] of items) {
    if (!last || paragraph.previousElementSibling !== last) lists = [];
    while ((lists.at(-1)?.level ?? 0) > level) lists.pop();
    let open = lists.at(-1);
    if (open?.level !== level) {
      const list = createList(paragraph, marker);
      if (open?.list.lastElementChild) open.list.lastElementChild.append(list);
      else paragraph.before(list);
      open = { level, list };
      lists.push(open);
    }
    last = lists[0]?.list;
    open.list.append(toItem(paragraph));
  }
}

function createList({ ownerDocument }: HTMLElement, marker: string): HTMLElement {
  const number = /^\(?([\da-z]+)[.)]/i.exec(marker)?.[1];
  const list = ownerDocument.createElement(number ? 'ol' : 'ul');
  setListDefaultStyle(list);
  if (!number) return list;
  if (Number(number) > 1) list.setAttribute('start', number);
  const letterCase = number === number.toLowerCase() ? 'lower' : 'upper';
  if (/^[ivx]+$/i.test(number)) list.style.listStyleType = `${letterCase}-roman`;
  else if (/^[a-z]$/i.test(number)) list.style.listStyleType = `${letterCase}-alpha`;
  return list;
}

function toItem(paragraph: HTMLElement): HTMLElement {
  const item = paragraph.ownerDocument.createElement('li');
  // The indent is now that of the list.
  paragraph.style.margin = '0';
  paragraph.style.textIndent = '';
  const block = paragraph.ownerDocument.createElement('div');
  domUtils.copyAttribute(paragraph, block);
  block.append(...paragraph.childNodes);
  paragraph.remove();
  item.append(block);
  return item;
}
