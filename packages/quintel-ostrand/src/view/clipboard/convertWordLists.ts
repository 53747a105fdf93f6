interface OpenList {
  list: HTMLElement;
  /** The word processor's own name for it. */
  id: string;
}

const place = /mso-list:\s*(\w+)\s+level(\d+)/;
const numbering = /^\(?(\d+|\p{L}+)[.)]/u;

function createList(marker: string): HTMLElement {
  const [, number] = numbering.exec(marker) ?? [];
  const list = document.createElement(number ? 'ol' : 'ul');
  const start = Number(number);
  if (start > 1) list.setAttribute('start', String(start));
  return list;
}

/** A word processor writes the items of a list as paragraphs that begin with a bullet or number. */
export function convertWordLists(html: string): string {
  if (!html.includes('mso-list:')) return html;
  const page = new DOMParser().parseFromString(html, 'text/html');
  // The list at each level, from the outermost on.
  let open: OpenList[] = [];
  for (const paragraph of page.querySelectorAll('[style*="mso-list:"]')) {
    const [, id = '', depth] = place.exec(paragraph.getAttribute('style') ?? '') ?? [];
    if (!depth) continue;
    const level = Number(depth);
    const marker = paragraph.querySelector('[style*="mso-list:Ignore"]');
    const markerText = marker?.textContent.trim() ?? '';
    marker?.remove();
    const isGoingOn = open[0] && paragraph.previousElementSibling === open[0].list;
    open = isGoingOn ? open.slice(0, level) : [];
    if (open.length === level && open.at(-1)?.id !== id) open.pop();
    while (open.length < level) {
      const list = createList(markerText);
      const outer = open.at(-1)?.list;
      if (outer) (outer.lastElementChild ?? outer).append(list);
      else paragraph.before(list);
      open.push({ list, id });
    }
    const item = page.createElement('li');
    item.append(...paragraph.childNodes);
    open.at(-1)?.list.append(item);
    paragraph.remove();
  }
  return page.documentElement.outerHTML;
}
