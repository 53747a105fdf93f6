import { findQuote } from './quoteHtml.ts';

const userActions = ['keydown', 'pointerdown', 'beforeinput', 'paste', 'drop'];

/** Runs before the user can change anything: when the page is idle, or at the first key or press. */
function runBeforeUse(root: HTMLElement, run: () => void): void {
  const waiting = new AbortController();
  const finish = () => {
    if (waiting.signal.aborted) return;
    waiting.abort();
    run();
  };
  for (const view of new Set([window, root.ownerDocument.defaultView])) {
    for (const type of userActions) {
      view?.addEventListener(type, finish, { capture: true, signal: waiting.signal });
    }
  }
  requestIdleCallback(finish);
}

/**
 * Remembers the original HTML of quotes that go into the editor, which can't keep all of it. As long
 * as the editor still writes a quote as it did before anybody could edit it, the original is sent.
 */
export function createShownQuotes() {
  const known: { written: string; original: string }[] = [];
  let latest: string | undefined;
  let editor: { root: HTMLElement; readHtml: () => string | undefined } | undefined;

  function learn(html: string | undefined): void {
    const written = html && findQuote(html);
    if (written && latest) known.push({ written: html.slice(...written), original: latest });
    latest = undefined;
  }

  function watch(): void {
    const { root, readHtml } = editor ?? {};
    if (latest && root && readHtml) runBeforeUse(root, () => latest && learn(readHtml()));
  }

  return {
    /** Called with each quote that the editor is about to show. */
    add(original: string | undefined): void {
      latest = original;
      watch();
    },

    /** Called when the editor exists. `readHtml` returns its content as it would be sent. */
    connect(root: HTMLElement, readHtml: () => string | undefined): void {
      editor = { root, readHtml };
      watch();
    },

    /** Puts the originals back into what the editor has written. */
    restore(html: string): string {
      if (latest) learn(html);
      const quote = known.findLast(({ written }) => html.includes(written));
      return quote ? html.replace(quote.written, () => quote.original) : html;
    },
  };
}
