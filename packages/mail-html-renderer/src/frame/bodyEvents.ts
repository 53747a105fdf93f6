import { normalizeUrl } from 'corvane-utils';
import { copyWithEmbeddedImages } from './copyWithEmbeddedImages.ts';
import { copyWithoutTheme, dragWithoutTheme } from './copyWithoutTheme.ts';
import { asElement, resolveLinkAddress } from './eventTargets.ts';
import { forwardKeyEvent, forwardMouseEvent, scrollBySpaceBar } from './forwardEvents.ts';

export interface BodyEventOptions {
  /** Called for every click in the body. The frame itself never follows a link. */
  onElementClick?: (event: MouseEvent, link: { href?: string }) => void;
  /** Takes over every context menu of the body. */
  onBodyContextMenu?: (event: MouseEvent) => void;
  /** True for image URLs that must not reach the clipboard; those images are copied as data. */
  shouldReplaceImageForCopy?: (src: string) => boolean;
  /** The body may not be selected or copied. */
  disableBodySelection?: boolean;
}

/** Returns a function that removes the listeners. */
export function listenToBodyEvents(
  frame: HTMLIFrameElement,
  bodyDocument: Document,
  getOptions: () => BodyEventOptions,
): () => void {
  const listening = new AbortController();
  const pendingForwards = new Set<number>();

  function on<Type extends keyof DocumentEventMap>(
    type: Type,
    listener: (event: DocumentEventMap[Type]) => void,
    capture = false,
  ) {
    bodyDocument.addEventListener(type, listener, { capture, signal: listening.signal });
  }

  function blockNavigation(event: MouseEvent) {
    if (asElement(event.target)?.closest('a, area')) event.preventDefault();
  }

  function handleClick(event: MouseEvent) {
    const target = asElement(event.target);
    if (!target) return;
    const address = resolveLinkAddress(target);
    // The middle button opens links, too, and does nothing else.
    if (event.type === 'auxclick' && !(address && event.button === 1)) return;
    if (address) {
      event.preventDefault();
      event.stopPropagation();
    }
    if (address?.startsWith('#')) {
      findAnchor(bodyDocument, address.slice(1))?.scrollIntoView({
        behavior: 'smooth',
        block: 'center',
      });
    }
    getOptions().onElementClick?.(event, { href: normalizeUrl(address) });
  }

  function handleContextMenu(event: MouseEvent) {
    const { onBodyContextMenu } = getOptions();
    if (onBodyContextMenu) return onBodyContextMenu(event);
    const hasOwnMenu =
      event.defaultPrevented ||
      asElement(event.target)?.closest('img, a, area, [role="link"]') ||
      [bodyDocument, frame.ownerDocument].some((each) => each.getSelection()?.toString());
    if (hasOwnMenu) return;
    event.preventDefault();
    // Forwarding during the event would let the browser open its menu beside the host's.
    const timer = window.setTimeout(() => {
      pendingForwards.delete(timer);
      forwardMouseEvent(event, frame);
    });
    pendingForwards.add(timer);
  }

  function handleCopy(event: ClipboardEvent) {
    if (event.defaultPrevented) return;
    copyWithoutTheme(bodyDocument);
    const { shouldReplaceImageForCopy } = getOptions();
    if (!shouldReplaceImageForCopy) return;
    copyWithEmbeddedImages(event, bodyDocument, shouldReplaceImageForCopy);
  }

  // The sandbox still lets a frame navigate itself. These run before any listener can stop the event.
  on('click', blockNavigation, true);
  on('auxclick', blockNavigation, true);
  on('drop', (event) => event.preventDefault(), true);
  on('dragover', (event) => event.preventDefault(), true);
  for (const type of ['copy', 'cut', 'dragstart'] as const) {
    on(type, (event) => getOptions().disableBodySelection && event.preventDefault(), true);
  }
  on('click', handleClick);
  on('auxclick', handleClick);
  on('contextmenu', handleContextMenu);
  on('copy', handleCopy);
  on('dragstart', dragWithoutTheme);
  // The page's menus close on a press outside them.
  on('mousedown', (event) => forwardMouseEvent(event, frame));
  on('mouseup', (event) => forwardMouseEvent(event, frame));
  on('keydown', (event) => {
    forwardKeyEvent(event, frame);
    scrollBySpaceBar(event, frame);
  });

  return () => {
    listening.abort();
    for (const timer of pendingForwards) clearTimeout(timer);
  };
}

/** The name never goes into a selector: old anchors hold quotes and other special characters. */
function findAnchor(bodyDocument: Document, name: string): Element | undefined {
  if (!name) return undefined;
  return (
    bodyDocument.getElementById(name) ??
    [...bodyDocument.getElementsByName(name)].find(({ localName }) => localName === 'a')
  );
}
