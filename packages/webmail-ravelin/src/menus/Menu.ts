import { createClass } from '../class/createClass.ts';
import { extend } from '../class/extend.ts';
import { AutoResizeHandler } from '../component/AutoResizeHandler.ts';
import type { ComponentConfig } from '../component/Component.ts';
import { calcPosition } from '../component/calcPosition.ts';
import { AutoHideClickHandler } from '../component/OutsideClickHandler.ts';
import { Position } from '../component/Position.ts';
import { Deferred } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import type { KeyCommand } from '../keys/KeyNav.ts';
import { Layer, type LayerConfig } from '../layers/Layer.ts';
import { moveFocusInside } from '../layers/moveFocusInside.ts';
import { type Direction, findNeighbour } from './findNeighbour.ts';

export interface MenuConfig extends LayerConfig {
  /** Keeps the width of its first showing. */
  cfg_fixed_width?: boolean | 0 | 1;
  /** Follows its trigger when the window changes its size. */
  cfg_repos_after_resize?: 0 | 1;
}

/**
 * A layer at its trigger. It closes when the user goes on elsewhere. The arrow keys move among its
 * items, wherever they are in it: in a list, or side by side.
 */
export class Menu extends createClass({
  Extends: Layer,
  Implements: [Position, AutoHideClickHandler, AutoResizeHandler],
}) {
  static override className = 'Menu';

  declare cfg_fixed_width: MenuConfig['cfg_fixed_width'];
  declare cfg_repos_after_resize: 0 | 1;
  declare private onWindowBlur: () => void;

  constructor(config: MenuConfig = {}) {
    super(extend(config, { cfg_class_name: 'e_m_wrap', cfg_repos_after_resize: 1 as const }));
  }

  override initialize(config: ComponentConfig): void {
    super.initialize(config);
    this.cfg_outside_click_condition ??= (evt) => !this.isInside(evt.target as Node);
    // A press in a frame, such as that of the editor, is not heard here.
    this.onWindowBlur = () => {
      const isInFrame = document.activeElement?.matches('iframe');
      if (isInFrame && this.cfg_take_focus && this.isShown()) this.hide({ fromOutside: 1 });
    };
    window.addEventListener('blur', this.onWindowBlur);

    const keyNav = this.createKeyNav();
    for (const key of ['up', 'down', 'left', 'right', 'home', 'end']) keyNav.addShortcut(key, key);
    keyNav.addShortcut('tab,Shift+Tab', 'tab');
    keyNav.addShortcut('enter', 'click');
    keyNav.addShortcut('space', 'check');
    keyNav.on('KeyCommand', (data) => this.handleKey(data));
    this.on('keydown', (evt) => this.handleTyping(evt));
  }

  override dispose(): void {
    window.removeEventListener('blur', this.onWindowBlur);
    super.dispose();
  }

  override resizeHandler(): void {
    if (this.cfg_repos_after_resize && this.isShown()) this.fixPosition();
  }

  override _repaint(): Deferred<unknown> {
    return super._repaint().then(() => {
      if (this.isShown()) this.fixPosition();
    });
  }

  override _fixPosition(): void {
    const { el: layerNode } = this;
    if (this.cfg_fixed_width)
      domUtils.setStyle(layerNode, 'width', domUtils.getOuterWidth(layerNode));
    const { top, left } = calcPosition({ ...this.showArgs, layerNode });
    domUtils.setStyles(layerNode, { top, left });
  }

  /** It closes at once, so that it can open again at once. */
  override _animate(isOpening: boolean): Deferred {
    return isOpening ? super._animate(true) : Deferred.createResolvedDeferred();
  }

  override _takeFocus(): void {
    const field = domUtils.find(this.el, 'input:not([type=file]), textarea');
    if (field) field.focus({ preventScroll: true });
    else super._takeFocus();
  }

  /** Whoever types goes on in the text from which the menu was opened. */
  private handleTyping(evt: KeyboardEvent): void {
    const { key, ctrlKey, altKey, metaKey } = evt;
    if (!/^.$/u.test(key) || ctrlKey || altKey || metaKey || this.hasFields()) return;
    if (key === ' ' && !this.isNoItemFocused()) return;
    this.hide();
    const { activeElement } = document;
    if (!(activeElement instanceof HTMLIFrameElement)) return;
    // The browser drops a letter whose key has moved the focus into a frame.
    activeElement.contentDocument?.execCommand('insertText', false, key);
    evt.preventDefault();
  }

  /** Whether no item has been reached by the arrow keys, which a space would choose. */
  private isNoItemFocused(): boolean {
    return document.activeElement?.closest('.e_list_item') === null;
  }

  private hasFields(): boolean {
    return domUtils.find(this.el, 'input, textarea, button') !== null;
  }

  private handleKey({ command, evt }: KeyCommand): void {
    if (evt.defaultPrevented) return;
    if (command === 'tab') {
      evt.preventDefault();
      if (this.hasFields()) moveFocusInside(this.el, evt.shiftKey);
      else this.hide();
      return;
    }
    if (evt.target instanceof Element && evt.target.matches('input, textarea, button')) return;
    if (command === 'check' && this.isNoItemFocused()) return;
    const items = domUtils.find(this.el, '.e_list_item', true).filter((item) => item.offsetParent);
    const current =
      items.find((item) => item === document.activeElement) ??
      items.find((item) => domUtils.hasClass(item, 'e_select_on'));
    const nested = () => this.getNestedLayers().find((layer) => layer instanceof Menu);

    if (command === 'click' || command === 'check') {
      const checkbox = command === 'check' && current && domUtils.find(current, '[_clk=select]');
      (checkbox || current)?.click();
      nested()?.focusItem('home');
    } else if (command === 'right' && current && domUtils.find(current, '.e_m_ico_open')) {
      current.click();
      nested()?.focusItem('home');
    } else if (command === 'left' && this.showArgs.direction === 'EAST') {
      this.hide();
    } else {
      this.focusItem(command as Direction, current);
    }
    evt.preventDefault();
  }

  private focusItem(direction: Direction, current?: HTMLElement): void {
    const items = domUtils.find(this.el, '.e_list_item', true).filter((item) => item.offsetParent);
    const next = findNeighbour(items, current, direction);
    if (!next) return;
    next.tabIndex = -1;
    next.focus();
  }
}
