/**
 * Tells whenever something begins or ceases to be dragged over an element; returns an unsubscribe
 * function.
 */
export function monitorElementDraggingOver(request: {
  el: Element;
  onDraggingOverStateChange: (isDraggingOver: boolean) => void;
}): () => void {
  const { el, onDraggingOverStateChange } = request;
  // Moving between descendants enters one and leaves another, so only the balance tells.
  let entered = 0;
  let isDraggingOver = false;
  const setEntered = (count: number) => {
    entered = Math.max(0, count);
    if (entered > 0 === isDraggingOver) return;
    isDraggingOver = entered > 0;
    onDraggingOverStateChange(isDraggingOver);
  };

  const listeners = new AbortController();
  const { signal } = listeners;
  el.addEventListener('dragenter', () => setEntered(entered + 1), { signal });
  el.addEventListener('dragleave', () => setEntered(entered - 1), { signal });
  el.addEventListener('drop', () => setEntered(0), { signal });
  return () => listeners.abort();
}
