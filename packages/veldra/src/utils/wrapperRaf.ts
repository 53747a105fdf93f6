let lastId = 0;
/** The current frame request of each call that still waits. */
const ids = new Map<number, number>();

/** Calls back after so many frames. Returns an id for `cancelRaf`. */
export function wrapperRaf(callback: () => void, frameCount = 1): number {
  const id = ++lastId;
  const request = (left: number) => {
    ids.set(
      id,
      requestAnimationFrame(() => {
        if (left > 1) {
          request(left - 1);
          return;
        }
        ids.delete(id);
        callback();
      }),
    );
  };
  request(frameCount);
  return id;
}

export function cancelRaf(id: number): void {
  const request = ids.get(id);
  if (request !== undefined) cancelAnimationFrame(request);
  ids.delete(id);
}
