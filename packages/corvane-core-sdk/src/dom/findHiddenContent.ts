/** What they contain is no part of the text, or could act in the frame. */
const ignoredElements =
  'style, script, template, noscript, title, meta, base, link, iframe, frame, object, embed, svg, select, datalist';
/** Part of all that can put one thing over another. */
const mayCover =
  /(?<![\w-])(?:position\s*:\s*[afrs]|(?:transform|translate|clip-path)\s*:|margin[\w-]*:[^;}"]*-\d|grid)/i;
const maxFrameHeight = 100_000;
/** What belongs to another mail, or is added to all mails of a person. */
const notWrittenSelector =
  'blockquote, .gmail_quote, #appendonsend, #mail-editor-reference-message-container, [id*="signature" i], [class*="signature" i]';
/** A picture this large, in pixels, says as much as a text of so many letters. */
const contentPicture = { area: 40_000, width: 200, letters: 1000 };

export interface HiddenContent {
  /** Has no box at all. */
  elements: Element[];
  /** Text whose box takes up room. */
  texts: Text[];
  /** The final look of what appears by an animation. */
  animated: { element: HTMLElement; opacity: string; visibility: string }[];
  /** Holds white text that was written in a dark theme, and isn't meant to be hidden. */
  unlit: HTMLElement[];
}

const isText = (node: Node): node is Text =>
  node.nodeType === Node.TEXT_NODE && /\S/.test(node.nodeValue ?? '');
const getOwnTexts = (element: Element) => [...element.childNodes].filter(isText);

/**
 * Finds the text that its author hides from the reader: quoted inside other styles, it could come to
 * light. Lays a copy of the document out in `frame`, where nothing loads or runs.
 */
export function findHiddenContent(source: Document, frame: HTMLIFrameElement): HiddenContent {
  const hidden: HiddenContent = { elements: [], texts: [], animated: [], unlit: [] };
  const { contentDocument: target, contentWindow: view } = frame;
  if (!target || !view) return hidden;
  const elements = [...source.body.querySelectorAll<HTMLElement>('*')];
  const copy = target.importNode(source.documentElement, true);
  const copies = [...(copy.querySelector('body')?.querySelectorAll<HTMLElement>('*') ?? [])];
  for (const element of copy.querySelectorAll(ignoredElements)) {
    if (element.localName !== 'style') element.remove();
  }
  for (const details of copy.querySelectorAll('details')) details.open = true;
  target.documentElement.replaceWith(copy);

  for (const element of finishAnimations(target)) {
    const original = elements[copies.indexOf(element)];
    const { opacity, visibility } = view.getComputedStyle(element);
    if (original) hidden.animated.push({ element: original, opacity, visibility });
  }
  const findCover = createCoverCheck(frame, target, view);
  const notWritten = findNotWritten(copies);
  const unlit: HTMLElement[] = [];
  const letters = { unlit: 0, shown: 0 };
  const clipped = new Map<Element, boolean>();
  const boxless = new Set<Element>();
  for (const [index, element] of copies.entries()) {
    const original = elements[index];
    if (!original || !element.isConnected || element.localName === 'style') continue;
    const { parentElement: parent } = element;
    if (parent && boxless.has(parent)) {
      boxless.add(element);
    } else if (!element.checkVisibility() && view.getComputedStyle(element).display === 'none') {
      boxless.add(element);
      hidden.elements.push(original);
    } else if (getOwnTexts(element).length > 0) {
      const cover = isShown(element, view, clipped) ? findCover(element) : 'other';
      const length = notWritten.has(element) ? 0 : countLetters(element);
      if (cover === 'page') {
        unlit.push(original);
        letters.unlit += length;
      } else if (cover) {
        hidden.texts.push(...getOwnTexts(original));
      } else {
        letters.shown += length;
      }
    } else if (element.localName === 'img' && !notWritten.has(element)) {
      if (isContentPicture(element)) letters.shown += contentPicture.letters;
    }
  }
  // A hidden preview line is short beside what the mail shows.
  if (letters.unlit > 0 && letters.unlit >= letters.shown) hidden.unlit = unlit;
  else hidden.texts.push(...unlit.flatMap(getOwnTexts));
  return hidden;
}

/** Takes the elements in their order. */
function findNotWritten(elements: readonly Element[]): ReadonlySet<Element | null> {
  const found = new Set<Element | null>();
  // Outlook's header and all that follows it: for a selector, each line would look through those before.
  const quoted = new Set<Element | null>();
  for (const element of elements) {
    const { id, parentElement, previousElementSibling } = element;
    if (id === 'divRplyFwdMsg' || quoted.has(previousElementSibling)) quoted.add(element);
    const isFound = quoted.has(element) || found.has(parentElement);
    if (isFound || element.matches(notWrittenSelector)) found.add(element);
  }
  return found;
}

/** Newsletters often give only the width, and without the picture that leaves no height. */
function isContentPicture(image: HTMLElement): boolean {
  const { width, height } = image.getBoundingClientRect();
  const [givenWidth = '', givenHeight] = (['width', 'height'] as const).map(
    (name) => image.style[name] || (image.getAttribute(name) ?? undefined),
  );
  const isWide =
    Number.parseFloat(givenWidth) >= (givenWidth.endsWith('%') ? 50 : contentPicture.width);
  return width * height >= contentPicture.area || (isWide && !Number.parseFloat(givenHeight ?? ''));
}

/** Spam hides long codes, which nobody would write. */
const countLetters = (element: Element) =>
  getOwnTexts(element).reduce(
    (sum, { data }) => sum + data.replace(/[!-~]{40,}|\s/g, '').length,
    0,
  );

function finishAnimations(target: Document): HTMLElement[] {
  return target.getAnimations().flatMap((animation) => {
    const { target: element = null } = (animation.effect ?? {}) as Partial<KeyframeEffect>;
    try {
      animation.finish();
    } catch {
      // It never ends.
    }
    return element ? [element as HTMLElement] : [];
  });
}

function isShown(element: HTMLElement, view: Window, clipped: Map<Element, boolean>): boolean {
  if (!element.checkVisibility({ opacityProperty: true, visibilityProperty: true })) return false;
  if (Number.parseFloat(view.getComputedStyle(element).fontSize) < 2) return false;
  const range = element.ownerDocument.createRange();
  range.selectNodeContents(element);
  const { right, bottom, width, height } = range.getBoundingClientRect();
  const isInPage = right + view.scrollX > 0 && bottom + view.scrollY > 0;
  return isInPage && width > 1 && height > 1 && !isClipped(element, view, clipped);
}

/** Effects that leave a box its room, but nothing to see in it. The editor would drop them. */
const isBlanked = ({ contentVisibility, maskImage, filter }: CSSStyleDeclaration) =>
  contentVisibility === 'hidden' || maskImage !== 'none' || /opacity\(0(?:\.0\d*)?\)/.test(filter);

/** A box without height or width shows nothing of what it contains. */
function isClipped(element: HTMLElement, view: Window, known: Map<Element, boolean>): boolean {
  const path: HTMLElement[] = [];
  let box: HTMLElement | null = element;
  let result: boolean | undefined;
  for (; box && result === undefined; box = box.parentElement) {
    result = known.get(box);
    path.push(box);
    if (result !== undefined) continue;
    const style = view.getComputedStyle(box);
    const isFlat = box.clientHeight <= 1 || box.clientWidth <= 1;
    // Inline elements have no size of their own.
    const isCut = isFlat && style.display !== 'inline' && /hidden|clip/.test(style.overflow);
    if (isCut || isBlanked(style)) result = true;
  }
  for (const each of path) known.set(each, result ?? false);
  return result ?? false;
}

type Color = readonly [red: number, green: number, blue: number, alpha: number];

function readColor(color: string): Color {
  const [red = 0, green = 0, blue = 0, alpha = 1] = (color.match(/[\d.]+/g) ?? []).map(Number);
  return [red, green, blue, alpha];
}

const isSimilar = (a: Color, b: Color) =>
  [0, 1, 2].every((part) => Math.abs((a[part] ?? 0) - (b[part] ?? 0)) < 8);

/** What makes text unreadable: it has the colour of the page itself, or anything else. */
type Cover = 'page' | 'other';

/** Returns a check whether text has the colour of what is behind it, or lies under something. */
function createCoverCheck(frame: HTMLIFrameElement, target: Document, view: Window) {
  const { documentElement: root } = target;
  const hasLayers = mayCover.test(root.innerHTML);
  let isPrepared = false;

  /** Only what is inside the frame's window can be hit. */
  function prepare() {
    if (isPrepared) return;
    isPrepared = true;
    frame.style.height = `${Math.min(root.scrollHeight, maxFrameHeight)}px`;
    const style = target.createElement('style');
    style.textContent = '* { pointer-events: auto !important }';
    target.head.append(style);
  }

  /** Undefined where a picture is behind it. */
  function readBackground(layers: readonly (Element | null)[]): Color | undefined {
    for (const layer of layers) {
      if (!layer) continue;
      const { backgroundColor, backgroundImage } = view.getComputedStyle(layer);
      if (backgroundImage !== 'none' || layer.matches('img, video, input, button'))
        return undefined;
      const color = readColor(backgroundColor);
      if (color[3] === 1) return color;
      if (color[3] > 0) return undefined;
    }
    return [255, 255, 255, 1];
  }

  function listAncestors(element: Element): Element[] {
    const { parentElement: parent } = element;
    return parent ? [element, ...listAncestors(parent)] : [element];
  }

  const hasClipPath = (element: Element) =>
    listAncestors(element).some((layer) => view.getComputedStyle(layer).clipPath !== 'none');

  /** Whether nothing but the page itself is behind an element. */
  const isOnPage = (element: Element) =>
    listAncestors(element).every((layer) => {
      const { backgroundColor, backgroundImage } = view.getComputedStyle(layer);
      return backgroundImage === 'none' && readColor(backgroundColor)[3] === 0;
    });

  function isCoveredAt(element: Element, color: Color, { left, top, width, height }: DOMRect) {
    const layers = target.elementsFromPoint(left + width / 2, top + height / 2);
    const own = layers.findIndex((layer) => layer.contains(element));
    if (own < 0) return false;
    if (!layers.includes(element) && hasClipPath(element)) return true;
    const above = layers.slice(0, own);
    const isOpaque = (layer: Element) => {
      const { backgroundColor, opacity } = view.getComputedStyle(layer);
      return readColor(backgroundColor)[3] === 1 && Number(opacity) === 1;
    };
    if (above.some(isOpaque)) return true;
    const behind = readBackground(
      layers
        .slice(own)
        .flatMap((layer) =>
          layer.localName === 'td' || layer.localName === 'th'
            ? [layer, layer.parentElement]
            : [layer],
        ),
    );
    return behind !== undefined && isSimilar(color, behind);
  }

  const isCutOut = (element: Element) =>
    listAncestors(element).some((layer) => view.getComputedStyle(layer).backgroundClip === 'text');

  return (element: HTMLElement): Cover | undefined => {
    const { color: usualColor, webkitTextFillColor } = view.getComputedStyle(element);
    const color = readColor(webkitTextFillColor);
    // Text that is cut out of its background is transparent, too.
    if (color[3] === 0) return isCutOut(element) ? undefined : 'other';
    const behind = readBackground(listAncestors(element));
    const hasColorOfBackground = behind !== undefined && isSimilar(color, behind);
    const isOfPage =
      hasColorOfBackground && webkitTextFillColor === usualColor && isOnPage(element);
    const cover = isOfPage ? 'page' : 'other';
    if (!hasLayers) return hasColorOfBackground ? cover : undefined;
    prepare();
    const range = target.createRange();
    const boxes = getOwnTexts(element).flatMap((text) => {
      range.selectNodeContents(text);
      return [...range.getClientRects()].filter(({ width, height }) => width > 0 && height > 0);
    });
    const isCovered = boxes.length > 0 && boxes.every((box) => isCoveredAt(element, color, box));
    return isCovered ? cover : undefined;
  };
}
