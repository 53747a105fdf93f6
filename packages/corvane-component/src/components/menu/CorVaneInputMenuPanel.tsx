import { type ComponentProps, useEffect, useLayoutEffect, useRef } from 'react';
import { keepKey } from '../../utils/keepKey.ts';
import { useInputMenu } from './inputMenuContext.ts';

/** Holds text fields inside a menu: while a user types here, the menu stays as it is. */
export function CorVaneInputMenuPanel(props: ComponentProps<'div'>) {
  const activatePanel = useInputMenu()?.activatePanel;
  const panel = useRef<HTMLDivElement>(null);
  const activate = () => activatePanel?.(panel.current ?? undefined);
  useEffect(() => () => activatePanel?.(undefined), [activatePanel]);
  useLayoutEffect(() => {
    // Only entries may be in a menu. A submenu that holds nothing but this panel isn't one.
    const list = panel.current?.closest('[data-menu-list]');
    if (list?.childElementCount === 1) list.role = 'none';
  }, []);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps events from the menu around.
    <div
      {...props}
      ref={panel}
      data-input-menu-panel
      onMouseDownCapture={activate}
      // Not while capturing: that render would reset a controlled field and drop its first letter.
      onInput={activate}
      onClick={(event) => event.stopPropagation()}
      onKeyDown={keepKey}
    />
  );
}
