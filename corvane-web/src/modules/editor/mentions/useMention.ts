import type { MailBoxDisplayItem } from 'corvane-utils';
import { useCallback, useEffect, useState } from 'react';
import { buildMentionNode, moveCursorTo, putCaretBesideMention } from './mentionNodes.ts';

/** What mentions need of an editor. */
export interface MentionHost {
  root: HTMLElement;
  /** Runs a change of the text as one step of the undo history. */
  edit(change: () => void): void;
}

const maxQueryLength = 40;
const queryOf = (marker: HTMLElement) => marker.textContent.slice(1).replaceAll('\u00a0', ' ');

/** The domain of a typed address matches every colleague, and Enter would mention the first. */
const isEmailAddress = (marker: HTMLElement) =>
  /\w$/.test(marker.previousSibling?.textContent ?? '') && /^@[\w-]+\./.test(marker.textContent);

/** Follows the text typed after an "@" and turns it into mentions once people are chosen. */
export function useMention(
  host: MentionHost | undefined,
  onMentionSelect?: (people: MailBoxDisplayItem[]) => void,
) {
  const [mention, setMention] = useState<{ marker: HTMLElement; key: string; query: string }>();
  const marker = mention?.marker;
  // The marker is a bare span, which stays until its paragraph is rebuilt and is never exported.
  const close = () => setMention(undefined);
  const onAtDetected = useCallback(
    (detected: HTMLElement) =>
      setMention({ marker: detected, key: crypto.randomUUID(), query: queryOf(detected) }),
    [],
  );

  useEffect(() => {
    if (!host || !marker) return;
    const { root } = host;
    const follow = () => {
      const query = queryOf(marker);
      const isOpen =
        root.matches(':focus') &&
        marker.contains(root.ownerDocument.getSelection()?.anchorNode ?? null) &&
        marker.textContent.startsWith('@') &&
        !query.startsWith(' ') &&
        !isEmailAddress(marker) &&
        query.length <= maxQueryLength;
      setMention((current) => {
        if (current?.marker !== marker) return current;
        if (!isOpen) return undefined;
        return current.query === query ? current : { ...current, query };
      });
    };
    const listening = new AbortController();
    const { signal } = listening;
    root.addEventListener('input', follow, { signal });
    root.addEventListener('blur', follow, { signal });
    root.ownerDocument.addEventListener('selectionchange', follow, { signal });
    follow();
    return () => listening.abort();
  }, [host, marker]);

  useEffect(() => {
    const root = host?.root;
    root?.addEventListener('mousedown', putCaretBesideMention);
    return () => root?.removeEventListener('mousedown', putCaretBesideMention);
  }, [host]);

  function onSelect(people: MailBoxDisplayItem[]) {
    if (!host || !marker?.isConnected) return;
    const doc = host.root.ownerDocument;
    host.edit(() => {
      // A zero-width separator garbles the mail in some clients, and a plain space is not exported.
      const separator = doc.createTextNode('\u00a0');
      marker.replaceWith(...people.map(buildMentionNode), separator);
      const selection = doc.getSelection();
      if (selection) moveCursorTo(selection, separator, separator.length);
    });
    close();
    onMentionSelect?.(people);
  }

  return { mention, onAtDetected, onSelect, close };
}
