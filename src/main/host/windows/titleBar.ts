/**
 * Finds the parts of a page that move its window: those that its styles mark with
 * "app-region: drag", less what they mark with "no-drag". It runs in the page, as text, in a world
 * of its own, and posts where such a part lies under the pointer, or nothing.
 */
export function watchTitleBar(post: (area: string) => void): void {
  const page = globalThis as unknown as PageGlobals;
  let watching: ReturnType<typeof setInterval> | undefined;

  function regionOf(element: PageElement): string {
    return page.getComputedStyle(element).getPropertyValue('app-region');
  }

  function findArea(x: number, y: number): string {
    let element = page.document.elementFromPoint(x, y);
    while (element && !['drag', 'no-drag'].includes(regionOf(element))) {
      element = element.parentElement;
    }
    if (!element || regionOf(element) !== 'drag') return '';
    let { left, right } = element.getBoundingClientRect();
    const { top, height } = element.getBoundingClientRect();
    for (const part of element.querySelectorAll('*')) {
      if (regionOf(part) !== 'no-drag') continue;
      const gap = part.getBoundingClientRect();
      if (gap.right <= x) left = Math.max(left, gap.right);
      else if (gap.left > x) right = Math.min(right, gap.left);
    }
    const area = { x: left, y: top, width: right - left, height };
    const scale = page.devicePixelRatio;
    return JSON.stringify(area, (_key, value) =>
      typeof value === 'number' ? Math.round(value * scale) : value,
    );
  }

  page.addEventListener('mouseover', ({ clientX, clientY }) => {
    clearInterval(watching);
    let area = findArea(clientX, clientY);
    post(area);
    if (!area) return;
    // While the area lies under the pointer the page learns nothing of it, but may change below.
    watching = setInterval(() => {
      const present = findArea(clientX, clientY);
      if (present !== area) post(present);
      area = present;
    }, 200);
  });
}

interface PageElement {
  parentElement: PageElement | null;
  getBoundingClientRect(): Record<'left' | 'right' | 'top' | 'height', number>;
  querySelectorAll(selector: string): Iterable<PageElement>;
}

/** What the script uses of its page; the main process knows no such types. */
interface PageGlobals {
  devicePixelRatio: number;
  document: { elementFromPoint(x: number, y: number): PageElement | null };
  getComputedStyle(element: PageElement): { getPropertyValue(name: string): string };
  addEventListener(
    name: 'mouseover',
    listener: (event: { clientX: number; clientY: number }) => void,
  ): void;
}
