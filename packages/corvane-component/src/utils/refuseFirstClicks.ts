/** A press that comes this soon after a change was meant for what was there before. */
export const reactionMs = 400;

/**
 * For what has just appeared: a click of the first moment was meant for what was in its place. Returns
 * how to end that early.
 */
export function refuseFirstClicks(element: HTMLElement, forMs = reactionMs): () => void {
  element.style.pointerEvents = 'none';
  const acceptClicks = () => {
    element.style.pointerEvents = '';
  };
  const timer = setTimeout(acceptClicks, forMs);
  return () => {
    clearTimeout(timer);
    acceptClicks();
  };
}
