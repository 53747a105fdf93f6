function isHidden(element: Element): boolean {
  const { display, visibility, opacity } = getComputedStyle(element);
  return display === 'none' || visibility === 'hidden' || Number(opacity) === 0;
}

/** Whether a user can see an element in the viewport: no style hides it, and nothing covers it. */
export function checkDomVisibility(element: Element): boolean {
  for (let at: Element | null = element; at && at !== document.body; at = at.parentElement) {
    if (isHidden(at)) return false;
  }
  const { left, top, width, height } = element.getBoundingClientRect();
  const topmost = document.elementFromPoint(left + width / 2, top + height / 2);
  return !topmost || element.contains(topmost);
}
