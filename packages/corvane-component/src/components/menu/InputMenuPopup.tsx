import {
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  type Ref,
  type RefObject,
  useImperativeHandle,
  useRef,
} from 'react';
import { InputMenuContext, type InputMenuControl } from './inputMenuContext.ts';

interface InputMenuPopupProps {
  element: RefObject<HTMLDivElement | null>;
  control: InputMenuControl;
  children: ReactNode;
  /** Set by the control library, which focuses what it finds here when the menu opens. */
  ref?: Ref<{ focus: () => void }>;
}

/** What a dropdown shows: its menu, which the arrow keys work in, and panels, which Tab leads to. */
export function InputMenuPopup({ element, control, children, ref }: InputMenuPopupProps) {
  const lastFocused = useRef<EventTarget>(null);
  useImperativeHandle(ref, () => ({
    focus() {
      // This comes some frames after the menu. The user may be in a submenu or its panel by then.
      if (lastFocused.current === element.current?.ownerDocument.activeElement) return;
      focusFirst(element.current, '[role="menuitem"]:not([aria-disabled="true"])');
    },
  }));
  const noteFocus = ({ target }: FocusEvent) => {
    lastFocused.current = target;
  };
  const handleKey = (event: KeyboardEvent) => {
    if (event.key !== 'Tab' || !focusFirst(findPanel(event.target), 'input, textarea, button')) {
      return;
    }
    event.preventDefault();
    event.stopPropagation();
  };
  /** The submenu opens while the pointer rests on its entry, so its panel may be there before the click. */
  const focusPanel = (event: MouseEvent) => {
    const { target } = event;
    const entry = target instanceof Element && target.closest('[role="menuitem"][aria-haspopup]');
    const panel = entry && findPanel(entry);
    if (!panel || panel.contains(entry)) return;
    const hasFocus = () => panel.contains(panel.ownerDocument.activeElement);
    if (!hasFocus()) focusFirst(panel, 'input, textarea');
    if (hasFocus()) event.preventDefault();
  };

  return (
    <InputMenuContext value={control}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the events are those of the menu inside. */}
      <div ref={element} onFocus={noteFocus} onKeyDown={handleKey} onMouseDown={focusPanel}>
        {children}
      </div>
    </InputMenuContext>
  );
}

/** The panel in the submenu that an entry stands in or has opened. */
function findPanel(entry: EventTarget) {
  if (!(entry instanceof Element)) return null;
  const opened = entry.matches('[aria-expanded="true"]') && entry.getAttribute('aria-controls');
  const menu = opened ? document.getElementById(opened) : entry.closest('[role="menu"]');
  return menu?.querySelector('[data-input-menu-panel]');
}

function focusFirst(container: Element | null | undefined, selector: string): boolean {
  const target = container?.querySelector(selector);
  if (!(target instanceof HTMLElement)) return false;
  target.focus();
  return true;
}
