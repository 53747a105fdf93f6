import { Dropdown } from 'antd';
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { createPortal } from 'react-dom';
import { CorVaneInputDropdown } from './CorVaneInputDropdown.tsx';
import { CorVaneInputMenu } from './CorVaneInputMenu.tsx';

/** The class of a context menu's overlay and of its submenus. */
const ContextMenuOverlayClassName = 'corvane-context-menu-overlay';

/** Between the menu and the edges of the window. */
const EdgeGap = 8;

export interface ContextMenuOptions {
  /** `CorVaneMenuItem`, `CorVaneSubMenu` and `CorVaneMenuDivider` elements, each with a key. */
  items: ReactNode;
  /** Keeps the menu open while the user types in one of its `CorVaneInputMenuPanel`s. */
  withInput?: boolean;
  /** The button whose click has opened the menu. Its next click closes it. */
  button?: Element;
  onClose?: () => void;
}

interface ContextMenuProps extends ContextMenuOptions {
  x: number;
  y: number;
  ownerDocument: Document;
  onClose: () => void;
}

/** An open menu at a point of the viewport. */
export function ContextMenu({
  x,
  y,
  ownerDocument,
  items,
  withInput,
  button,
  onClose,
}: ContextMenuProps) {
  const [opener] = useState(() => ownerDocument.activeElement);
  const close = () => {
    // The chosen entry may have moved the focus on purpose.
    const { activeElement, body } = ownerDocument;
    const hasFocus =
      activeElement === body || activeElement?.closest(`.${ContextMenuOverlayClassName}`);
    if (hasFocus && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    // The menu is still handling the key that chose an entry, and must not unmount under it.
    queueMicrotask(onClose);
  };
  const dismiss = useEffectEvent(close);

  useEffect(() => {
    const listeners = new AbortController();
    const options = { capture: true, signal: listeners.signal };
    const view = ownerDocument.defaultView;
    const isInside = ({ target }: Event) =>
      target instanceof Element && target.closest(`.${ContextMenuOverlayClassName}`) !== null;
    const isOnButton = ({ target }: Event) =>
      target instanceof Node && button?.contains(target) === true;
    const dismissIfOutside = (event: Event) => {
      // The focus stays in the menu, which then returns it.
      if (isOnButton(event) && event.type === 'mousedown') event.preventDefault();
      else if (!isInside(event)) dismiss();
    };
    const dismissByButton = (event: Event) => {
      if (!isOnButton(event)) return;
      event.stopPropagation();
      dismiss();
    };
    let hasHadFocus = false;
    const followFocus = (event: Event) => {
      if (isInside(event)) hasHadFocus = true;
      // A shortcut has opened something else.
      else if (hasHadFocus) dismiss();
    };
    ownerDocument.addEventListener('focusin', followFocus, options);
    ownerDocument.addEventListener('mousedown', dismissIfOutside, options);
    ownerDocument.addEventListener('click', dismissByButton, options);
    ownerDocument.addEventListener('wheel', dismissIfOutside, { ...options, passive: true });
    view?.addEventListener('resize', () => dismiss(), options);
    // A press inside a frame shows only as the window losing focus to it.
    view?.addEventListener(
      'blur',
      () => ownerDocument.activeElement?.tagName === 'IFRAME' && dismiss(),
      { signal: listeners.signal },
    );
    return () => listeners.abort();
  }, [ownerDocument, button]);

  const Host = withInput ? CorVaneInputDropdown : Dropdown;
  return createPortal(
    <Host
      open
      autoFocus
      trigger={[]}
      transitionName=""
      align={{
        points: ['tl', 'br'],
        // The menu's margin, in which clicks go to the page.
        offset: [-EdgeGap, -EdgeGap],
        overflow: { adjustX: true, adjustY: true, shiftY: true },
      }}
      styles={{ root: { pointerEvents: 'none' } }}
      rootClassName={ContextMenuOverlayClassName}
      getPopupContainer={() => ownerDocument.body}
      onOpenChange={(isOpen) => isOpen || close()}
      popupRender={() => (
        <CorVaneInputMenu
          rootClassName={ContextMenuOverlayClassName}
          style={{
            minWidth: 180,
            maxHeight: `calc(100vh - ${4 * EdgeGap}px)`,
            margin: EdgeGap,
            overflowY: 'auto',
            pointerEvents: 'auto',
          }}
          onContextMenu={(event) => event.preventDefault()}
          onClick={({ domEvent }) => {
            // Otherwise the same Enter would click the button that gets the focus back.
            if (domEvent.type === 'keydown') domEvent.preventDefault();
            if (!withInput) close();
          }}
        >
          {items}
        </CorVaneInputMenu>
      )}
    >
      <div
        style={{ position: 'fixed', left: x, top: y, width: 1, height: 1, pointerEvents: 'none' }}
      />
    </Host>,
    ownerDocument.body,
  );
}
