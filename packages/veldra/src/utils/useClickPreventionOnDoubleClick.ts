import { type MouseEvent, useMemo, useRef } from 'react';
import { type CancellablePromise, cancellablePromise } from './cancellablePromise.ts';

/** The promises that a component waits for. */
export function useCancellablePromises() {
  const pending = useRef<CancellablePromise[]>([]);
  return useMemo(
    () => ({
      appendPendingPromise(promise: CancellablePromise) {
        pending.current.push(promise);
      },
      removePendingPromise(promise: CancellablePromise) {
        pending.current = pending.current.filter((each) => each !== promise);
      },
      /** Each one leaves the list when it settles. */
      clearPendingPromises() {
        for (const { cancel } of pending.current) cancel();
      },
    }),
    [],
  );
}

type ClickHandler = (event: MouseEvent) => void;

/** The longest time between the clicks of a double-click, in milliseconds. */
const DOUBLE_CLICK_TIME = 300;

const ignore = () => undefined;

/** Keeps a double-click from also counting as two clicks. A single click arrives late for it. */
export function useClickPreventionOnDoubleClick(
  onClick: ClickHandler | undefined,
  onDoubleClick: ClickHandler | undefined,
): [onClick: ClickHandler, onDoubleClick: ClickHandler] {
  const { appendPendingPromise, removePendingPromise, clearPendingPromises } =
    useCancellablePromises();
  if (!onDoubleClick) return [onClick ?? ignore, ignore];

  function handleClick(event: MouseEvent) {
    clearPendingPromises();
    const wait = new Promise<void>((resolve) => setTimeout(resolve, DOUBLE_CLICK_TIME));
    const click = cancellablePromise(wait);
    appendPendingPromise(click);
    click.promise.then(
      () => {
        removePendingPromise(click);
        onClick?.(event);
      },
      () => removePendingPromise(click),
    );
  }

  function handleDoubleClick(event: MouseEvent) {
    clearPendingPromises();
    onDoubleClick?.(event);
  }

  return [handleClick, handleDoubleClick];
}
