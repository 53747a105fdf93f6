/**
 * Creates a hook for carrying a record from the start of a drag to its drop. Unlike the drag's own
 * data, the record can be read while the pointer is still moving over drop targets.
 */
export function createTypedDragDataAccessorHook<Data>(key: string) {
  let dragged: Data | undefined;
  const clear = () => {
    dragged = undefined;
  };
  const accessor = {
    key,
    setDragSourceData(data: Data): void {
      dragged = data;
      // A source row that was unmounted during the drag gets no `dragend`, but the pointer moves again.
      for (const type of ['dragend', 'pointermove', 'pointerdown']) {
        window.addEventListener(type, clear, { once: true });
      }
    },
    getDragSourceData: () => dragged,
  };
  return () => accessor;
}
