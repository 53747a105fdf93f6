import { createClass } from '../../class/createClass.ts';
import { Component } from '../../component/Component.ts';
import type { ShowArgs, ShowHandlers } from '../../component/showArgs.ts';
import { LocalLayer } from '../../layers/LocalLayer.ts';
import type { LayerDefinition } from '../../layers/layerConfig.ts';
import type { Menu } from '../../menus/Menu.ts';
import type { Key } from '../../selection/AbstractSelection.ts';
import { bindMenuShowEvent } from './bindMenuShowEvent.ts';
import {
  type ToolbarButton,
  ToolbarButtonMix,
  type ToolbarButtonSettings,
} from './ToolbarButtonMix.ts';

export type MenuButtonSettings<Hooks = object> = ToolbarButtonSettings<
  {
    /** Returns what the menu starts with: the selected value, or the values of its form. */
    onBeforeOpen?: (this: ToolbarButton) => unknown;
  } & Hooks
>;

/** The base of the buttons with a menu. */
export abstract class ToolbarMenuButton extends createClass({
  Extends: Component,
  Implements: [LocalLayer, ToolbarButtonMix],
}) {
  static override className = 'ToolbarMenuButton';

  declare protected onBeforeOpen: MenuButtonSettings['onBeforeOpen'] | null;

  constructor(config: MenuButtonSettings) {
    super(config);
    this.el.setAttribute('aria-haspopup', 'true');
  }

  abstract override domClickHandler(value: string): void;

  /** Opens the menu at the button, or closes it. Each opening has a new menu. */
  protected toggleMenu<Opened extends Menu>(
    define: (initial: unknown) => LayerDefinition<Opened>,
    onForShow: (menu: Opened) => ShowHandlers,
    getShowArgs: (initial: unknown) => ShowArgs = () => ({}),
  ): void {
    const shown = this.getLocalLayerIfExist('menu');
    if (shown?.isShown()) {
      shown.hide();
      return;
    }
    const initial = this.onBeforeOpen?.call(this);
    const menu = bindMenuShowEvent(this.el, this.getLocalLayer('menu', define(initial)));
    menu
      .show({
        trigger: this.el,
        verticalSpacing: 4,
        onForShow: onForShow(menu),
        ...getShowArgs(initial),
      })
      .then(() => {
        const list = menu.getComponent() as { select?(key: Key): void } | null;
        if (typeof initial !== 'object' && initial) list?.select?.(initial as Key);
      });
  }

  /** After a choice from the menu. */
  protected finish(menu?: Component | null): void {
    menu?.hide();
    this.fire('ClickToolbarButton');
  }
}
