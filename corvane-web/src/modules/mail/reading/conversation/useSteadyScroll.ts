import type { SessionMail } from 'corvane-core-sdk';
import { type MouseEvent, type UIEvent, useLayoutEffect, useRef, useState } from 'react';

/**
 * Keeps what the user reads in place when a mail or draft joins above it. Browsers do so themselves,
 * but neither at the very top nor without room to scroll. `rows` is the scroller's only child and has
 * a child per mail.
 */
export function useSteadyScroll(
  mailList: readonly SessionMail[],
  expandedIds: ReadonlySet<string>,
) {
  const rows = useRef<HTMLDivElement>(null);
  /** Unlike the scroller's own, not yet changed by the browser when a mail has joined. */
  const scrollTop = useRef(0);
  const last = useRef<{ mailList: typeof mailList; id?: string; top: number }>(undefined);
  const [seenList, setSeenList] = useState(mailList);

  function getTop(id: string | undefined) {
    const row = rows.current?.children[mailList.findIndex((mail) => mail.id === id)];
    return row instanceof HTMLElement ? row.offsetTop : 0;
  }

  useLayoutEffect(() => {
    const scroller = rows.current?.parentElement;
    // A hidden tab has no positions.
    if (!rows.current || !scroller?.clientHeight) return;
    const shift = last.current ? getTop(last.current.id) - last.current.top : 0;
    if (last.current?.mailList !== mailList && shift > 0) {
      scrollTop.current += shift;
      scroller.scrollTop = scrollTop.current;
      if (scroller.scrollTop < scrollTop.current) {
        rows.current.style.minHeight = `calc(100% + ${scrollTop.current}px)`;
        scroller.scrollTop = scrollTop.current;
      }
    }
    // Only collapsed mails, which keep their height, are above the first expanded one.
    const { id } = mailList.find((mail) => expandedIds.has(mail.id)) ?? mailList[0] ?? {};
    last.current = { mailList, id, top: getTop(id) };
    if (scroller.scrollTop === 0) setSeenList(mailList);
  });

  function onScroll({ currentTarget }: UIEvent) {
    scrollTop.current = currentTarget.scrollTop;
    if (scrollTop.current > 0) return;
    rows.current?.style.removeProperty('min-height');
    setSeenList(mailList);
  }

  function showTop({ currentTarget }: MouseEvent) {
    const scroller = rows.current?.parentElement;
    // The button goes.
    if (document.activeElement === currentTarget) scroller?.focus({ preventScroll: true });
    scroller?.scrollTo({ top: 0 });
  }

  const seenIds = new Set(seenList.map(({ id }) => id));
  const firstSeen = mailList.findIndex(({ id }) => seenIds.has(id));
  return { rows, onScroll, showTop, joinedAbove: mailList.slice(0, Math.max(0, firstSeen)) };
}
