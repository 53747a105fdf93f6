const fieldSelector =
  'textarea, input:not([type="checkbox"], [type="radio"], [type="button"], [type="submit"])';

const takesText = (element: Element) =>
  ('isContentEditable' in element && element.isContentEditable === true) ||
  element.matches(fieldSelector);

/** The frame of an editor counts as one, but not that of a mail. */
export function isTextField(target: EventTarget | null): target is HTMLElement {
  if (!(target instanceof HTMLElement)) return false;
  const isFrame = target instanceof HTMLIFrameElement;
  const focused = isFrame ? target.contentDocument?.activeElement : target;
  return focused ? takesText(focused) : false;
}
