import { baseStyles, fillDocument } from 'mail-html-renderer/document';
import { createTextReader } from './createTextReader.ts';

/**
 * Pictures, which don't load here, keep room for what lies on them, and everything can be hit. Indented
 * a hundred times, a thread would take long to lay out, in lines of one letter.
 */
const styles = `${baseStyles} @layer {
  img:not([height]) { aspect-ratio: 2; }
  ${'blockquote '.repeat(9)} { margin-inline: 0 !important; padding-inline: 0 !important; }
  * { pointer-events: auto !important; }
}`;
const withoutText = 'style, select, datalist';
/** What appears by an animation has done so by then. */
const readingTimeMs = 10_000;

export interface HiddenContent {
  /** What has a box, with its copy in the frame. */
  copies: Map<Element, Element>;
  /** Has no box at all. */
  nodes: ChildNode[];
  /** What can be read of texts that are hidden in whole or in part. */
  texts: Map<Text, string>;
  /** The final look of what appears by an animation. */
  animated: { element: HTMLElement; opacity: string; visibility: string }[];
  /** Holds white text that was written in a dark theme, and isn't meant to be hidden. */
  unlit: HTMLElement[];
}

const getOwnTexts = (element: Element) =>
  [...element.childNodes].filter(
    (node): node is Text => node.nodeType === Node.TEXT_NODE && /\S/.test(node.nodeValue ?? ''),
  );

/**
 * Finds the text that the reading pane doesn't show: quoted inside other styles, it could come to light.
 * Lays a copy of the mail out in `frame`, where nothing loads or runs.
 */
export function findHiddenContent(mail: Document, frame: HTMLIFrameElement): HiddenContent {
  const hidden: HiddenContent = {
    copies: new Map(),
    nodes: [],
    texts: new Map(),
    animated: [],
    unlit: [],
  };
  const { contentDocument: target, contentWindow: view } = frame;
  if (!target || !view) return hidden;
  fillDocument(target, mail.cloneNode(true) as Document, styles);
  const { documentElement: root, body } = target;
  const originals = [mail.body, ...mail.body.querySelectorAll<HTMLElement>('*')];
  const copies = [body, ...body.querySelectorAll<HTMLElement>('*')];
  for (const details of body.querySelectorAll('details')) details.open = true;
  // Like the pane, the frame is as high as the mail, which can change the mail again.
  for (let round = 0; round < 2; round++) {
    frame.style.height = `${Math.max(root.getBoundingClientRect().height, body.scrollHeight)}px`;
  }
  for (const element of playAnimations(target)) {
    const original = originals[copies.indexOf(element)];
    const { opacity, visibility } = view.getComputedStyle(element);
    if (original) hidden.animated.push({ element: original, opacity, visibility });
  }

  const reader = createTextReader(target, view);
  reader.addElement(root);
  const shown = new Set<Element | null>([root]);
  for (const [index, element] of copies.entries()) {
    const original = originals[index];
    if (!original || !shown.has(element.parentElement) || element.matches(withoutText)) continue;
    if (view.getComputedStyle(element).display === 'none') {
      hidden.nodes.push(...(element === body ? original.childNodes : [original]));
    } else {
      reader.addElement(element);
      shown.add(element);
      hidden.copies.set(original, element);
    }
  }

  const unlit = new Map<HTMLElement, Map<Text, string>>();
  let isBlank = true;
  for (const [index, element] of copies.entries()) {
    const original = originals[index];
    if (!original || !shown.has(element)) continue;
    const texts = getOwnTexts(element);
    const read = (color?: string) => {
      const seen = texts.map((text) => reader.readText(text, color));
      return new Map(getOwnTexts(original).map((text, each) => [text, seen[each] ?? '']));
    };
    const seen = read();
    const isSeen = seen.values().some(Boolean) || isPicture(element);
    if (isSeen) isBlank = false;
    else if (texts.length > 0 && reader.isOnPage(element)) unlit.set(original, read('#000'));
    for (const [text, part] of seen) if (part !== text.data) hidden.texts.set(text, part);
  }
  // Only a mail that seems to be blank was written in a dark theme.
  if (!isBlank) return hidden;
  for (const [element, texts] of unlit) {
    for (const [text, part] of texts) hidden.texts.set(text, part);
    if (texts.values().some(Boolean)) hidden.unlit.push(element);
  }
  return hidden;
}

/** A picture of a pixel or two only tells the sender that the mail was opened. */
function isPicture(element: Element): boolean {
  if (element.localName !== 'img') return false;
  const { width, height } = element.getBoundingClientRect();
  // Pictures don't load here, so one has no size unless the mail states it.
  const isSized = width + height > 0 || element.hasAttribute('width');
  return !isSized || Math.min(width, height) > 2;
}

/**
 * Shows what the reader sees after a while. What goes on forever stays at its start, and what depends on
 * scrolling does as in the pane, which is as high as the mail.
 */
function playAnimations(target: Document): HTMLElement[] {
  const animations = target.getAnimations();
  // Reading an animation after a change would compute all styles anew.
  const running = animations.flatMap((animation) => {
    const { effect, playState, timeline } = animation;
    if (playState !== 'running' || timeline !== target.timeline) return [];
    const { delay = 0, iterations } = effect?.getTiming() ?? {};
    const time = iterations === Number.POSITIVE_INFINITY ? delay : readingTimeMs;
    return { animation, time };
  });
  for (const { animation, time } of running) animation.currentTime = time;
  return animations.flatMap(({ effect }) => {
    const { target: element } = (effect ?? {}) as Partial<KeyframeEffect>;
    return element ? [element as HTMLElement] : [];
  });
}
