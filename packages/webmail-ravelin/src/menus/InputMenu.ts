/*
 * Sets up a menu that does not take the focus when it opens, and stops mouse events on it before
 * they can move the focus or reach elements further out.
 */
import { extend } from '../class/extend.ts';
import type { ComponentConfig } from '../component/Component.ts';
import { Menu, type MenuConfig } from './Menu.ts';

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    FocusInputMenu: MouseEvent;
  }
}

/** A menu beside a text that the user is typing: it leaves the focus and the caret there. */
export class InputMenu extends Menu {
  static override className = 'InputMenu';

  constructor(config: MenuConfig = {}) {
    super(
      extend(config, {
        cfg_animation: 0 as const,
        cfg_repos_after_resize: 1 as const,
        cfg_take_focus: 0 as const,
      }),
    );
  }

  override initialize(config: ComponentConfig): void {
    super.initialize(config);
    this.el.setAttribute('_msup', '1');
    this.el.setAttribute('_clk', '1');
    const keepFocus = (evt: MouseEvent) => {
      evt.stopPropagation();
      evt.preventDefault();
    };
    // Preventing the default of `mousedown` is what keeps the focus in place. `FocusInputMenu` is
    // fired first, so its handlers get the event before it is stopped.
    this.on('mousedown mouseup', (evt) => {
      this.fire('FocusInputMenu', evt);
      keepFocus(evt);
    });
    this.on('click', keepFocus);
  }
}
