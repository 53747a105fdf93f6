/** Around the pointer, in pixels. Some systems open the menu when the button is released. */
const SIZE = 16;

const lentWrappers = new WeakSet<Element>();

/** Whether the text area waits under the pointer, and can't follow the caret. */
export const isLentToMenu = (wrapper: Element): boolean => lentWrappers.has(wrapper);

/**
 * Puts the text area under the pointer for a right click. The system's menu then is that of a text
 * field, and its commands reach the editor as the keys do, without anybody's permission.
 */
export function lendTextareaToMenu(
  area: HTMLTextAreaElement | null,
  { clientX, clientY }: { clientX: number; clientY: number },
  hasSelection: boolean,
): void {
  const wrapper = area?.parentElement;
  if (!area || !wrapper) return;
  const { style } = wrapper;
  const { translate, width, height, zIndex, pointerEvents } = style;
  lentWrappers.add(wrapper);
  const { selectionStart, selectionEnd } = area;
  Object.assign(style, {
    translate: `${clientX - SIZE / 2}px ${clientY - SIZE / 2}px`,
    width: `${SIZE}px`,
    height: `${SIZE}px`,
    zIndex: '2147483647',
    pointerEvents: 'auto',
  });
  // Only what is selected can be copied and cut.
  if (hasSelection) area.setSelectionRange(0, selectionEnd);
  const restore = () => {
    listening.abort();
    requestAnimationFrame(() => {
      lentWrappers.delete(wrapper);
      Object.assign(style, { translate, width, height, zIndex, pointerEvents });
      area.setSelectionRange(selectionStart, selectionEnd);
    });
  };
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  for (const type of ['contextmenu', 'keydown', 'mousedown', 'blur']) {
    window.addEventListener(type, restore, options);
  }
}
