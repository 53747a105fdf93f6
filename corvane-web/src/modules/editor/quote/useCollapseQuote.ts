import { useState } from 'react';
import type { EditorPlugin } from 'roosterjs-content-model-types';
import { createOriginals } from './createOriginals.ts';
import {
  type FoldedBody,
  findReceivedMail,
  foldQuote,
  isolateQuoteStyles,
  markUnfolded,
  prepareQuoteHtmlForRestore,
} from './quoteHtml.ts';

const snapshotKey = 'heldQuote';

/** What belongs with the editor's HTML, but isn't in it. */
interface HeldState {
  quote?: FoldedBody;
  /** What the host has changed together with the text: each switches between before and after. */
  changes: readonly (() => void)[];
}

function createQuoteHolder(disabled: boolean, initialContent: string, onChange: () => void) {
  // Undo restores only the editor's HTML, so each snapshot names the state that was held with it.
  const history: HeldState[] = [{ changes: [] }];
  const originals = createOriginals();
  let held = 0;
  let rendered = 0;

  const getHeld = () => history[held] ?? { changes: [] };

  function take(html: string, change?: () => void): string {
    const quote = disabled ? undefined : foldQuote(html);
    const { changes } = getHeld();
    held = history.push({ quote, changes: change ? [...changes, change] : changes }) - 1;
    if (quote) return quote.remaining;
    const body = isolateQuoteStyles(html);
    const mail = findReceivedMail(body);
    originals.add(mail && body.slice(...mail));
    return body;
  }

  /** The editor's content now belongs with the held quote. */
  function commit() {
    rendered = held;
    onChange();
  }

  const processedInitialContent = take(initialContent);
  rendered = held;

  /** For the undo history: names what belongs with the editor's content. */
  const getState = () => String(rendered);
  function setState(state: string) {
    const { changes: before } = getHeld();
    held = Number(state);
    const { changes: after } = getHeld();
    commit();
    for (const change of before.toReversed()) if (!after.includes(change)) change();
    for (const change of after) if (!before.includes(change)) change();
  }

  const plugin: EditorPlugin = {
    getName: () => 'CorvaneHeldQuote',
    initialize: () => undefined,
    dispose: () => undefined,
    onPluginEvent(event) {
      if (event.eventType === 'beforeAddUndoSnapshot')
        event.additionalState[snapshotKey] = getState();
      if (event.eventType === 'rewriteFromModel' && rendered !== held) commit();
      const restored = event.eventType === 'contentChanged' && event.additionalState?.[snapshotKey];
      if (restored) setState(restored);
    },
  };

  return {
    plugin,
    commit,
    getState,
    setState,
    processedInitialContent,
    isHolding: () => getHeld().quote !== undefined,
    processBeforeSet: take,
    connect: originals.connect,
    /** `source` is HTML that the user wrote, and `page` the editor's element as it stands. */
    processAfterGet(html: string, form: 'export' | 'page' | 'source' = 'export') {
      const restore = {
        export: originals.restore,
        page: originals.restoreInPage,
        source: originals.restoreUnedited,
      }[form];
      return restore(html) + (getHeld().quote?.getQuote() ?? '');
    },
    restoreQuote(): string | undefined {
      const { quote: folded, changes } = getHeld();
      const quote = folded?.getQuote();
      held = history.push({ changes }) - 1;
      if (quote) originals.add(markUnfolded(quote));
      return quote && prepareQuoteHtmlForRestore(quote);
    },
  };
}

export type HeldQuote = ReturnType<typeof createQuoteHolder>;

/** Keeps the quoted mail out of the editor, and appends it again whenever the body is read. */
export function useCollapseQuote(options: { disabled: boolean; initialContent?: string }) {
  const [hasCollapsedQuote, setHasCollapsedQuote] = useState<boolean>();
  const [holder] = useState(() => {
    const created = createQuoteHolder(options.disabled, options.initialContent ?? '', () =>
      setHasCollapsedQuote(created.isHolding()),
    );
    return created;
  });
  return { ...holder, hasCollapsedQuote: hasCollapsedQuote ?? holder.isHolding() };
}
