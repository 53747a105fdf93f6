import { type Effects, paintColor } from './paintColor.ts';

const pictures = 'img, video, svg';
/** What a picture can have. */
const anyColor = ['#000', '#fff'];
const gradientColors = /\b(?:rgba?|color|oklab|oklch|lab|lch)\([^)]*\)/g;
const transparent = 'rgba(0, 0, 0, 0)';
/** In square pixels: letters that are smaller, or lie on each other, can't be read. */
const minLetterArea = 4;
const withoutWidth = /[\s\p{Mark}\p{Default_Ignorable_Code_Point}]/gu;
const rowHeight = 1000;

/** What the text of an element lies on, and what else decides whether it shows. */
interface Surface extends Effects {
  /** The colours behind the text. */
  backdrop: readonly string[];
  /** The colours of a background that shows only through the letters. */
  cutOut: readonly string[];
  /** Areas that can cut off what sticks out of them. */
  windows: readonly DOMRect[];
  scrollers: readonly Element[];
}

const page: Surface = {
  opacity: 1,
  filter: '',
  blend: 'normal',
  backdrop: ['#fff'],
  cutOut: [],
  windows: [],
  scrollers: [],
};

const contains = ({ left, top, right, bottom }: DOMRect, x: number, y: number) =>
  x >= left && x <= right && y >= top && y <= bottom;

/**
 * Tells what of a text can be seen in a document whose frame is as high as its content. Each element
 * that has a box is added first, after its parent.
 */
export function createTextReader(target: Document, view: Window) {
  const { documentElement: root } = target;
  const surfaces = new Map<Element | null, Surface>();
  const painted = new Set<Element | null>();
  /** The painted boxes by their place, so that not each text has to look at all. */
  const rows = new Map<number, { element: Element; box: DOMRect }[]>();
  const range = target.createRange();
  // A wide mail scrolls sideways.
  const pageWindow = new DOMRect(0, 0, Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY);
  /** Wide text that is read from the right sticks out on the left. Nobody hides it there. */
  const leftwardWindow = new DOMRect(-view.innerWidth, 0, pageWindow.width, pageWindow.height);

  function addBox(element: Element) {
    painted.add(element);
    const box = element.getBoundingClientRect();
    const [first, last] = [box.top, box.bottom].map((y) => Math.floor(y / rowHeight));
    // The high ones have a row of their own.
    for (const row of new Set(box.height > rowHeight ? [Number.NaN] : [first, last])) {
      if (row === undefined) continue;
      const boxes = rows.get(row) ?? [];
      boxes.push({ element, box });
      rows.set(row, boxes);
    }
  }

  function addElement(element: Element) {
    const parent = surfaces.get(element.parentElement) ?? page;
    const style = view.getComputedStyle(element);
    const { backgroundColor, backgroundImage, filter, overflow } = style;
    const surface = { ...parent };
    surfaces.set(element, surface);
    const isBlank = style.maskImage !== 'none' || style.contentVisibility === 'hidden';
    surface.opacity *= isBlank ? 0 : Number(style.opacity);
    if (filter !== 'none') surface.filter = `${filter} ${parent.filter}`;
    if (style.mixBlendMode !== 'normal') surface.blend = style.mixBlendMode;

    let { backdrop } = parent;
    const paintOn = (colors: readonly string[], color: string) =>
      colors.map((behind) => paintColor(behind, color, surface).result);
    if (backgroundColor !== transparent) backdrop = paintOn(backdrop, backgroundColor);
    if (backgroundImage.includes('url(') || element.matches(pictures)) backdrop = anyColor;
    else if (backgroundImage !== 'none') {
      const colors = backgroundImage.match(gradientColors) ?? [];
      backdrop = colors.flatMap((color) => paintOn(backdrop.slice(0, 1), color));
    }
    if (style.backgroundClip === 'text') surface.cutOut = backdrop;
    else surface.backdrop = backdrop;
    // A row isn't hit, but its cells are.
    const isOfRow = style.display === 'table-cell' && painted.has(element.parentElement);
    if (surface.backdrop !== parent.backdrop || isOfRow) addBox(element);

    if (
      style.clipPath !== 'none' ||
      style.clip !== 'auto' ||
      style.backfaceVisibility !== 'visible'
    ) {
      surface.windows = [...parent.windows, new DOMRect()];
    } else if (element === root) {
      surface.windows = [pageWindow];
    } else if (overflow !== 'visible' || /paint|strict|content/.test(style.contain)) {
      surface.windows = [...parent.windows, element.getBoundingClientRect()];
    }
    if (style.direction === 'rtl' && surface.windows[0] === pageWindow) {
      surface.windows = [leftwardWindow, ...surface.windows.slice(1)];
    }
    if (/auto|scroll/.test(overflow)) surface.scrollers = [...parent.scrollers, element];
  }

  function isOpaque(element: Element): boolean {
    const { backgroundColor, backgroundImage } = view.getComputedStyle(element);
    const effects = surfaces.get(element) ?? page;
    return [backgroundColor, ...(backgroundImage.match(gradientColors) ?? [])].some((color) => {
      const [onBlack, onWhite] = anyColor.map(
        (behind) => paintColor(behind, color, effects).result,
      );
      return onBlack === onWhite;
    });
  }

  /** Scrolls as the reader can. Returns where the point is then. */
  function scrollTo(x: number, y: number, scrollers: readonly Element[]) {
    const point = { x, y };
    for (const scroller of scrollers) {
      const box =
        scroller === root
          ? new DOMRect(0, 0, view.innerWidth, view.innerHeight)
          : scroller.getBoundingClientRect();
      if (contains(box, point.x, point.y)) continue;
      const { scrollLeft, scrollTop } = scroller;
      scroller.scrollBy(point.x - box.x - box.width / 2, point.y - box.y - box.height / 2);
      point.x -= scroller.scrollLeft - scrollLeft;
      point.y -= scroller.scrollTop - scrollTop;
    }
    return point;
  }

  function isSeenAt(element: Element, ink: string, x: number, y: number): boolean {
    const surface = surfaces.get(element) ?? page;
    const isSeenOn = (backdrop: readonly string[]) =>
      [ink, ...surface.cutOut].some((color) =>
        backdrop.some((behind) => paintColor(behind, color, surface).isSeen),
      );
    const isCrossed = [Math.floor(y / rowHeight), Number.NaN].some((row) =>
      rows
        .get(row)
        ?.some(({ element: other, box }) => contains(box, x, y) && !other.contains(element)),
    );
    if (!isCrossed && surface.windows.every((box) => contains(box, x, y))) {
      return isSeenOn(surface.backdrop);
    }
    const point = scrollTo(x, y, surface.scrollers);
    const layers = target.elementsFromPoint(point.x, point.y);
    for (const scroller of surface.scrollers) scroller.scrollTo(0, 0);
    const own = layers.indexOf(element);
    if (own < 0 || layers.slice(0, own).some(isOpaque)) return false;
    const behind = layers.slice(own).find((layer) => painted.has(layer));
    const isOwn = !behind || behind.contains(element);
    return isSeenOn((isOwn ? surface : (surfaces.get(behind) ?? page)).backdrop);
  }

  /** Returns the part of a text that can be read, in its own colour or in another one. */
  function readText(text: Text, color?: string): string {
    const { parentElement: element, data } = text;
    if (!element?.checkVisibility({ visibilityProperty: true })) return '';
    const style = view.getComputedStyle(element);
    const ink =
      color ?? (element.namespaceURI?.endsWith('svg') ? style.fill : style.webkitTextFillColor);
    range.selectNodeContents(text);
    const lines = [...range.getClientRects()];
    const area = lines.reduce((sum, { width, height }) => sum + width * height, 0);
    if (area < data.replace(withoutWidth, '').length * minLetterArea) return '';
    const isSeen = ({ x, y, width, height }: DOMRect, part: number) =>
      isSeenAt(element, ink, x + width * part, y + height / 2);
    const seen = lines.flatMap((line) => [0.1, 0.5, 0.9].map((part) => isSeen(line, part)));
    if (seen.every(Boolean)) return data;
    if (!seen.some(Boolean)) return '';
    return data.replace(/\S{1,8}/g, (word, start: number) => {
      range.setStart(text, start);
      range.setEnd(text, start + word.length);
      return isSeen(range.getBoundingClientRect(), 0.5) ? word : '';
    });
  }

  return {
    addElement,
    readText,
    /** Whether nothing but the page itself is behind an element. */
    isOnPage: (element: Element) => surfaces.get(element)?.backdrop === page.backdrop,
  };
}
