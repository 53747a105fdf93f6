import { keepUneditedParts } from './keepUneditedParts.ts';
import { readMailParts } from './mailParts.ts';
import { findReceivedMail } from './quoteHtml.ts';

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

interface Original {
  html: string;
  /** How the editor wrote it before the user could edit it: in its export, and in the page. */
  written: readonly string[];
}

/** Which of the two a body is. */
const forms = { export: 0, page: 1 };

/** A backup follows each pause in typing. Putting a longer mail together would be felt then. */
const maxPageLength = 100_000;

/** Something else than the user may have written into a whole body: a signature, for example. */
const isUnedited = ({ html, written: [first = ''] }: Original) =>
  html.startsWith('<blockquote') || readMailParts(html).text === readMailParts(first).text;

interface ShownEditor {
  root: HTMLElement;
  /** Return the body as it would be sent, and as it stands in the page. */
  readers: readonly (() => string | undefined)[];
}

/**
 * Remembers the original HTML of received mails that go into the editor, which can't keep all of it.
 * What the user doesn't edit is sent as it came.
 */
export function createOriginals() {
  const known: Original[] = [];
  let latest: string | undefined;
  let editor: ShownEditor | undefined;
  let merged: { edited: string; html: string } | undefined;

  function learn(): void {
    if (!latest || !editor) return;
    const written = editor.readers.flatMap((read) => {
      const body = read() ?? '';
      const mail = findReceivedMail(body);
      return mail ? [body.slice(...mail)] : [];
    });
    const original = { html: latest, written };
    if (written.length > 0 && isUnedited(original)) known.push(original);
    latest = undefined;
    merged = undefined;
  }

  function watch(): void {
    if (latest && editor) runBeforeUse(editor.root, learn);
  }

  function restoreUnedited(html: string): string | undefined {
    for (const { html: original, written } of known.toReversed()) {
      const same = written.find((each) => html.includes(each));
      if (same) return html.replace(same, () => original);
    }
    return undefined;
  }

  function restoreParts(html: string, form: keyof typeof forms): string {
    const [original, mail] = [known.at(-1), findReceivedMail(html)];
    const written = original?.written[forms[form]];
    if (!original || !written || !mail) return html;
    const edited = html.slice(...mail);
    if (merged?.edited !== edited) {
      merged = { edited, html: keepUneditedParts(original.html, written, edited) };
    }
    return html.slice(0, mail[0]) + merged.html + html.slice(mail[1]);
  }

  return {
    /** Called with each received mail that the editor is about to show. */
    add(mail: string | undefined): void {
      latest = mail;
      watch();
    },

    connect(shown: ShownEditor): void {
      editor = shown;
      watch();
    },

    /** Puts what the user hasn't edited back into a body that the editor has written. */
    restore(html: string): string {
      learn();
      return restoreUnedited(html) ?? restoreParts(html, 'export');
    },

    /** Does so in a body as it stands in the page, unless that takes long. */
    restoreInPage(html: string): string {
      const unedited = restoreUnedited(html);
      return unedited ?? (html.length > maxPageLength ? html : restoreParts(html, 'page'));
    },

    /** Does so only for a mail without any edit, which takes no time. */
    restoreUnedited: (html: string): string => restoreUnedited(html) ?? html,
  };
}
