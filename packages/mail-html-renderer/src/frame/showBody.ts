import { escapeHtmlEntities, isTooComplexToRender } from 'corvane-utils';
import { htmlToFallbackText, runInShortTasks } from 'corvane-utils/dom';
import { applyMailBodyAutoDarkMode } from '../darkMode/applyMailBodyAutoDarkMode.ts';
import { type BodySourceOptions, prepareBody, prepareBodyInSteps } from '../prepare/prepareBody.ts';
import type { BodyLayout } from './bodyLayout.ts';
import {
  brokenImageAttribute,
  finishSurface,
  pageFontProperty,
  restoreImageBackdrop,
  setSelectionLock,
} from './bodyStyles.ts';
import { fillDocument } from './fillDocument.ts';
import type { BodyFrame } from './framePool.ts';
import { hideRest } from './revealInSteps.ts';

/** A longer body shows its beginning first, and the rest after that has been painted. */
const largeBodyLength = 300_000;
const beginningLength = 60_000;
const maxFrameHeight = 4_000_000;
const imageEvents = ['load', 'error'];

interface ShowBodyOptions extends BodySourceOptions {
  html: string;
  /** The same as a document, if `prepareBody` has run ahead. Its nodes move into the frame. */
  prepared?: Document;
  autoDarkMode: boolean;
  layout: BodyLayout;
  isSelectionLocked: () => boolean;
  onRendered: (body: HTMLElement) => void;
  onHeightChange: (height: number) => void;
}

/** Renders a mail body into the frame and follows its size. Returns a function that stops it. */
export function showBody(frame: BodyFrame, options: ShowBodyOptions): () => void {
  const { bodyDocument, view } = frame;
  const html = isTooComplexToRender(options.html)
    ? `<pre style="font: inherit">${escapeHtmlEntities(htmlToFallbackText(options.html))}</pre>`
    : options.html;
  const isLarge = html.length > largeBodyLength;
  let layout: ReturnType<BodyLayout['start']> | undefined;
  let isInverted = false;

  function measure() {
    const { documentElement: root, body } = bodyDocument;
    // A hidden tab has no layout; keeping the height keeps its scroll position.
    if (root.offsetWidth === 0) return;
    const zoom = layout?.fit() ?? 1;
    const contentHeight = Math.max(root.getBoundingClientRect().height, body.scrollHeight * zoom);
    const scrollbarHeight = view.innerHeight - root.clientHeight;
    options.onHeightChange(Math.min(Math.ceil(contentHeight) + scrollbarHeight, maxFrameHeight));
  }

  function render(source: Document, part: string) {
    layout?.stop?.();
    fillDocument(bodyDocument, source, options.layout.styles);
    const { fontFamily } = getComputedStyle(frame.element);
    bodyDocument.documentElement.style.setProperty(pageFontProperty, fontFamily);
    setSelectionLock(bodyDocument, options.isSelectionLocked());
    const colorPolicy = applyMailBodyAutoDarkMode(bodyDocument, part, options.autoDarkMode, source);
    isInverted = finishSurface(bodyDocument, options.autoDarkMode);
    // White areas are black by now; blended, they take the colour of the page behind the frame. That
    // would slow down scrolling through a very high frame.
    frame.element.style.mixBlendMode = isInverted && !isLarge ? 'lighten' : '';
    layout = options.layout.start({ bodyDocument, view, isLarge, measure, colorPolicy });
    if (part === html) options.onRendered(bodyDocument.body);
    measure();
    observer.disconnect();
    observer.observe(bodyDocument.documentElement);
  }

  async function renderRest() {
    const shownElements = bodyDocument.body.getElementsByTagName('*').length;
    const source = await runInShortTasks(prepareBodyInSteps(html, options), stopping.signal);
    if (!source) return;
    const revealing = hideRest(source.body, shownElements);
    render(source, html);
    await runInShortTasks(revealing, stopping.signal, measure);
  }

  function handleImage({ target, type }: Event) {
    const image = target as HTMLImageElement;
    if (!isInverted || image.localName !== 'img') return;
    // A broken image shows its alternative text, which must be inverted like any other.
    image.toggleAttribute(brokenImageAttribute, type === 'error');
    restoreImageBackdrop(image);
  }

  // Resizing inside the observer's callback would be reported as a resize loop.
  let measureFrame = 0;
  const observer = new ResizeObserver(() => {
    cancelAnimationFrame(measureFrame);
    measureFrame = requestAnimationFrame(measure);
  });
  for (const type of imageEvents) bodyDocument.addEventListener(type, handleImage, true);

  const stopping = new AbortController();
  const beginning = isLarge ? html.slice(0, html.lastIndexOf('>', beginningLength) + 1) : html;
  render(options.prepared ?? prepareBody(beginning, options), beginning);
  const cancelRest = isLarge ? afterPaint(renderRest) : undefined;

  return () => {
    cancelRest?.();
    stopping.abort();
    layout?.stop?.();
    cancelAnimationFrame(measureFrame);
    observer.disconnect();
    for (const type of imageEvents) bodyDocument.removeEventListener(type, handleImage, true);
  };
}

/** The short wait also spares the work for a mail that the user only passes with the arrow keys. */
function afterPaint(run: () => void): () => void {
  const delayMs = 60;
  // A hidden window paints no frames.
  let timer = setTimeout(run, document.hidden ? delayMs : 1000);
  const frame = requestAnimationFrame(() => {
    clearTimeout(timer);
    timer = setTimeout(run, delayMs);
  });
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}
