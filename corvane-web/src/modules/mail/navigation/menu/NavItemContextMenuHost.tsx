/*
 * Keeps one lazily loaded menu and opens it through the delegated right click, the context
 * function or the imperative ref. All of them, and closing too, go through `replace`, which swaps
 * the active menu and tells the listeners. The state drives rendering, while a ref holds the same
 * value for immediate comparison.
 */
import {
  createContext,
  lazy,
  type MouseEvent,
  type ReactNode,
  type Ref,
  Suspense,
  useCallback,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import type { MenuPoint, NavItemMenuProps } from './navItemMenuProps.ts';

const NavItemMenu = lazy(async () => ({
  default: (await import('./NavItemMenu.tsx')).NavItemMenu,
}));

export type OpenNavItemMenu = (menuProps: NavItemMenuProps, point: MenuPoint) => void;

export const OpenNavItemMenuContext = createContext<OpenNavItemMenu>(() => {
  throw new Error('A navigation menu requires a NavItemContextMenuHost');
});

interface ActiveMenu {
  menuProps: NavItemMenuProps;
  /** Absent once closed. The menu stays mounted, because it holds its commands' dialogs. */
  point?: MenuPoint;
}

function notify({ menuProps, point }: ActiveMenu, open: boolean) {
  const { navType, navId, onMenuVisibleChange } = menuProps;
  if (point) onMenuVisibleChange({ type: navType, id: navId }, open);
}

/** The one menu that all rows inside share, for right clicks, menu buttons and the keyboard. */
export function NavItemContextMenuHost({
  ref,
  getMenuProps,
  children,
}: {
  ref?: Ref<{ open: OpenNavItemMenu }>;
  /** Returns nothing where the native context menu should show. */
  getMenuProps: (event: MouseEvent) => NavItemMenuProps | undefined;
  children: ReactNode;
}) {
  const [active, setActive] = useState<ActiveMenu>();
  // Updated at once, whereas the state waits for a render, so a second call in the same event
  // still sees the first one's menu.
  const latest = useRef(active);

  const replace = useCallback((next: ActiveMenu) => {
    // Closing is told first: if the same item reopens, its listener must end on open. A value
    // without `point` notifies nothing, so closing sends one message.
    if (latest.current) notify(latest.current, false);
    latest.current = next;
    setActive(next);
    notify(next, true);
  }, []);
  const open = useCallback<OpenNavItemMenu>(
    (menuProps, point) => replace({ menuProps, point }),
    [replace],
  );
  useImperativeHandle(ref, () => ({ open }), [open]);

  function handleContextMenu(event: MouseEvent) {
    // Stopped even where the native menu shows, so that no outer React handler takes the event.
    event.stopPropagation();
    const menuProps = getMenuProps(event);
    if (!menuProps) return;
    event.preventDefault();
    open(menuProps, { x: event.clientX, y: event.clientY });
  }

  // The key remounts the menu for another item. `onClose` compares with the ref, so a late close
  // from a replaced menu leaves its successor open.
  return (
    <OpenNavItemMenuContext value={open}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the rows inside are the controls. */}
      <div data-nav-item-delegated-context-menu="true" onContextMenu={handleContextMenu}>
        {children}
      </div>
      {active && (
        <Suspense>
          <NavItemMenu
            key={`${active.menuProps.navType}:${active.menuProps.navId}`}
            {...active.menuProps}
            point={active.point}
            onClose={() => latest.current === active && replace({ menuProps: active.menuProps })}
          />
        </Suspense>
      )}
    </OpenNavItemMenuContext>
  );
}
