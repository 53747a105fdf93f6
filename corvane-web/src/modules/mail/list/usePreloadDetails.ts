import { startTransition, useEffect, useEffectEvent, useRef } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { isDraft } from '../commands/actionTarget.ts';
import { getItemId, isMailRow, type ListItem } from './data/listItems.ts';

/** Mail that flashes by under a held arrow key preloads nothing. */
const dwellMs = 250;
/** Leaves the start of the window, and a folder's first frames, to the list. */
const firstMailDelayMs = 1000;

/**
 * Loads what the user is about to open into the SDK's cache, where the reading pane finds it: by
 * itself the mails next to the open one, or the first mail while none is open, and a row when the
 * returned function is called. `onExpect` learns which mail is the likeliest.
 */
export function usePreloadDetails(
  items: readonly ListItem[],
  openId: string | undefined,
  onExpect?: (mailId: string) => void,
) {
  const { mailSDK } = useCoreSDK();
  const previousOpenId = useRef<string>(undefined);

  function expect(item: ListItem | undefined) {
    if (item && isMailRow(item) && !isDraft(item)) startTransition(() => onExpect?.(item.mailId));
  }

  function preload(item: ListItem | undefined) {
    if (!item) return;
    if (!isMailRow(item)) mailSDK.getSessionDetailRM({ sessionId: item.id });
    else if (!isDraft(item)) mailSDK.getMailDetailRM({ mailId: item.mailId });
  }

  const preloadNeighbours = useEffectEvent(() => {
    const index = items.findIndex((item) => getItemId(item) === openId);
    if (openId && index < 0) return;
    const [below, above] = [items[index + 1], items[index - 1]];
    for (const neighbour of [below, above]) {
      // The cache drops a conversation before the user could get to it.
      if (neighbour && isMailRow(neighbour)) preload(neighbour);
    }
    const cameFromBelow = below && getItemId(below) === previousOpenId.current;
    expect(cameFromBelow ? above : (below ?? above));
    previousOpenId.current = openId;
  });
  const [firstItem] = items;
  const centreId = openId ?? (firstItem && getItemId(firstItem));
  useEffect(() => {
    if (!centreId) return;
    const delayMs = openId ? dwellMs : firstMailDelayMs;
    const timer = setTimeout(() => preloadNeighbours(), delayMs);
    return () => clearTimeout(timer);
  }, [openId, centreId]);

  return (id: string) => {
    const item = items.find((each) => getItemId(each) === id);
    preload(item);
    expect(item);
  };
}
