import { observable } from 'corvane-utils';
import { useEffect, useState } from 'react';
import { useObservable } from '../../hooks/useObservable.ts';
import { ContextMenu, type ContextMenuOptions } from './ContextMenu.tsx';

type OpeningEvent = Pick<MouseEvent, 'clientX' | 'clientY' | 'target' | 'preventDefault'>;
type OpenMenu = ContextMenuOptions & { key: number; x: number; y: number; ownerDocument: Document };

function createContextMenu() {
  const current = observable<OpenMenu | undefined>(undefined);
  let lastKey = 0;

  function replace(next?: OpenMenu) {
    const previous = current.getValue();
    current.setValue(next);
    previous?.onClose?.();
  }

  return {
    open(event: OpeningEvent, options: ContextMenuOptions): void {
      event.preventDefault();
      const ownerDocument = event.target instanceof Element ? event.target.ownerDocument : document;
      replace({ ...options, key: ++lastKey, x: event.clientX, y: event.clientY, ownerDocument });
    },
    current,
    close: () => replace(),
  };
}

function Host({ store: { current, close } }: { store: ReturnType<typeof createContextMenu> }) {
  const menu = useObservable(current);
  useEffect(() => close, [close]);
  if (!menu) return null;
  const { key, ...props } = menu;
  return (
    <ContextMenu key={key} {...props} onClose={() => current.getValue() === menu && close()} />
  );
}

const pageMenu = /* @__PURE__ */ createContextMenu();

/** Opens the page's one context menu at the pointer. Its items render inside `ContextMenuHost`. */
export const openContextMenu = pageMenu.open;

/** Renders the menu of `openContextMenu`; a page needs exactly one. */
export const ContextMenuHost = () => <Host store={pageMenu} />;

/** A context menu whose items read the caller's contexts, such as those of another account. */
export function useContextMenu() {
  const [store] = useState(createContextMenu);
  return { openContextMenu: store.open, contextMenuHolder: <Host store={store} /> };
}
