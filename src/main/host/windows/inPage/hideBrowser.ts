import type { EditCommand, PageLabels } from '../../hostTypes.ts';
import type { isBrowserShortcut } from './isBrowserShortcut.ts';
import type { PageEvent, PageGlobals } from './pageGlobals.ts';
import type { showEditMenu } from './showEditMenu.ts';
import type { showLoadFailure } from './showLoadFailure.ts';

/** What a frame asks of the host. */
export type FrameRequest =
  | { type: 'labels' | 'closeWindow' }
  | { type: 'edit'; command: EditCommand }
  | { type: 'openLink'; url: string };

/**
 * Replaces the browser's own reactions in one frame: its shortcuts, its context menu, following a
 * link inside a mail, and its page about a failed load. It runs as text in the host's world of every
 * frame, even one that allows no scripts. The host responds to a `labels` request by calling the
 * returned function.
 */
export function hideBrowser(tools: {
  post(request: FrameRequest): void;
  isBrowserShortcut: typeof isBrowserShortcut;
  showEditMenu: typeof showEditMenu;
  showLoadFailure: typeof showLoadFailure;
  /** The window's. */
  title: string;
  isFullscreenable: boolean;
  /** Our own pages see an event before it is cancelled; a web page could use that to let it pass. */
  isApplicationWindow: boolean;
}): (labels: PageLabels) => void {
  const page = globalThis as unknown as PageGlobals;
  const { post, isFullscreenable } = tools;
  let useLabels: ((labels: PageLabels) => void) | undefined;

  /** Takes an event over after the page's listeners, wherever they stop it, unless they handled it. */
  function replaceDefault(event: PageEvent, replacement?: () => void): void {
    if (!event.isTrusted) return;
    const dispatch = new AbortController();
    const finish = () => {
      dispatch.abort();
      if (event.defaultPrevented) return;
      event.preventDefault();
      replacement?.();
    };
    if (!tools.isApplicationWindow) {
      finish();
      return;
    }
    for (const node of event.composedPath()) {
      for (const capture of [true, false]) {
        const isLast = !capture && (node as unknown) === page;
        const check = (seen: PageEvent) => {
          if (seen !== event) dispatch.abort();
          else if (isLast || event.cancelBubble) finish();
        };
        node.addEventListener(event.type, check, { capture, signal: dispatch.signal });
      }
    }
  }

  function handleKey(event: PageEvent): void {
    const isEditable = event.composedPath()[0]?.isContentEditable === true;
    if (tools.isBrowserShortcut(event, { isEditable, isFullscreenable })) replaceDefault(event);
  }

  function handleContextMenu(event: PageEvent): void {
    const [target] = event.composedPath();
    replaceDefault(event, () => {
      const isEditable = target?.matches?.(':read-write') === true;
      const canCopy = Boolean(page.getSelection()?.toString()) && target?.type !== 'password';
      if (!isEditable && !canCopy) return;
      const copy = { command: 'copy', isEnabled: canCopy } as const;
      const cut = { command: 'cut', isEnabled: canCopy } as const;
      const items = isEditable
        ? [cut, copy, { command: 'paste', isEnabled: true } as const]
        : [copy];
      useLabels = (labels) =>
        tools.showEditMenu(event, items, labels, (command) => post({ type: 'edit', command }));
      post({ type: 'labels' });
    });
  }

  function handleClick(event: PageEvent): void {
    const link = event.composedPath().find((node) => node.matches?.(':any-link'));
    if (!link || link.isContentEditable) return;
    replaceDefault(event, () => {
      const written = link.getAttribute('href') ?? link.getAttribute('xlink:href') ?? '';
      if (!written.startsWith('#')) return post({ type: 'openLink', url: written.trim() });
      const { document } = page;
      const name = written.slice(1);
      (document.getElementById(name) ?? document.getElementsByName(name)[0])?.scrollIntoView();
    });
  }

  const showsMarkup = page.top !== page && /^(about|blob|data):/.test(page.location.protocol);
  function listen(): void {
    page.addEventListener('keydown', handleKey, { capture: true });
    page.addEventListener('contextmenu', handleContextMenu, { capture: true });
    if (showsMarkup && tools.isApplicationWindow) {
      page.addEventListener('click', handleClick, { capture: true });
    }
  }
  listen();
  // `document.open` removes all listeners.
  new page.MutationObserver(listen).observe(page.document, { childList: true });

  if (page.location.protocol === 'chrome-error:') {
    const close = () => post({ type: 'closeWindow' });
    const window = page.top === page ? { title: tools.title, close } : undefined;
    page.addEventListener('DOMContentLoaded', () => {
      useLabels = (labels) => tools.showLoadFailure(labels, window);
      post({ type: 'labels' });
    });
  }

  return (labels) => useLabels?.(labels);
}
