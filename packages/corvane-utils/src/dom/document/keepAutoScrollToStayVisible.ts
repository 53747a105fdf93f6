/** Further below, the reader has scrolled away on purpose. */
const maxDistance = 120;

/**
 * Scrolls along while an element at the bottom of its container grows; returns an unsubscribe
 * function.
 */
export function keepAutoScrollToStayVisible(target: Element, container: Element): () => void {
  const follow = () => {
    const distance =
      target.getBoundingClientRect().bottom - container.getBoundingClientRect().bottom;
    if (distance > 0 && distance < maxDistance) {
      container.scrollTo({ top: container.scrollTop + distance, behavior: 'smooth' });
    }
  };
  follow();
  const observer = new ResizeObserver(follow);
  observer.observe(target);
  return () => observer.disconnect();
}
