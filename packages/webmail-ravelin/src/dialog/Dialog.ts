/*
 * Shows a layer as a modal dialog: it keeps Tab inside, labels the dialog for assistive technology
 * and makes the rest of the page inert while it is open. The page is blocked in _afterShow and
 * released in _beforeHide, with dispose as a second way out. The mask and the list of elements
 * made inert tie these steps together, and initialize sets both before the hooks use them.
 */
import { animation } from '../animation/animation.ts';
import { createClass } from '../class/createClass.ts';
import { AutoResizeHandler } from '../component/AutoResizeHandler.ts';
import { Center, type CenterMembers } from '../component/Position.ts';
import type { HideArgs, ShowArgs } from '../component/showArgs.ts';
import type { Deferred } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import { Layer, type LayerConfig } from '../layers/Layer.ts';
import { moveFocusInside } from '../layers/moveFocusInside.ts';
import { generator } from '../utils/generator.ts';

export interface DialogConfig extends LayerConfig {
  cfg_vertical?: CenterMembers['cfg_vertical'];
}

const focusable = 'input, textarea, [tabindex]:not([tabindex="-1"])';

/** A layer in the middle of the window. The page behind it can't be used until it closes. */
export class Dialog extends createClass({
  Extends: Layer,
  Implements: [Center, AutoResizeHandler],
}) {
  static override className = 'Dialog';

  declare private mask: HTMLElement | null;
  declare private inertElements: Element[];

  constructor(config: DialogConfig = {}) {
    super(config);
  }

  override initialize(config: DialogConfig & { cfg_dom_node: HTMLElement }): void {
    super.initialize(config);
    this.mask = null;
    this.inertElements = [];
    this.el.setAttribute('role', 'dialog');
    this.el.setAttribute('aria-modal', 'true');
    const keyNav = this.createKeyNav();
    keyNav.addShortcut('tab,Shift+Tab', 'tab');
    keyNav.on('KeyCommand', ({ evt }) => {
      // A prevented event has been dealt with already, so the focus is left alone.
      if (evt.defaultPrevented) return;
      evt.preventDefault();
      moveFocusInside(this.el, evt.shiftKey);
    });
  }

  override renderLayer(renderArgs?: object): Deferred<unknown> {
    return super.renderLayer(renderArgs).then((value) => {
      const title = domUtils.find(this.el, '.e_d_title');
      if (title) {
        // An id from the template is kept, and only an empty one is filled, since aria-labelledby
        // needs an id to point to.
        title.id ||= generator.id();
        this.el.setAttribute('aria-labelledby', title.id);
      }
      const closeIcon = domUtils.find(this.el, '.e_d_close');
      closeIcon?.setAttribute('role', 'button');
      closeIcon?.setAttribute('tabindex', '0');
      return value;
    });
  }

  override _animate(isOpening: boolean): Deferred {
    return animation.animate(this.el, isOpening ? animation.dialogOpen() : animation.dialogClose());
  }

  override _takeFocus(): void {
    // The search is limited to the component wrap, so a close icon outside it, focusable since
    // renderLayer, can't take the first focus from a field.
    const wrap = domUtils.find(this.el, '.e_l_component_wrap');
    const first = wrap && domUtils.find(wrap, focusable);
    if (first) first.focus({ preventScroll: true });
    else super._takeFocus();
  }

  override resizeHandler(): void {
    if (this.isShown() && !this.isHiding()) this.fixPosition();
  }

  override _afterShow(args: ShowArgs): Deferred<unknown> {
    this.blockPage();
    return super._afterShow(args);
  }

  override _beforeHide(args: HideArgs): unknown {
    // The page is released first because a browser doesn't focus inert elements, so the focus
    // couldn't go back to the opener before that.
    this.unblockPage();
    return super._beforeHide(args);
  }

  override dispose(): void {
    // Disposal can come while the dialog is open, and the page must not stay inert then. After a
    // normal hide this finds nothing left to undo.
    this.unblockPage();
    super.dispose();
  }

  private blockPage(): void {
    // The mask doubles as the flag for a blocked page. A second run would skip the elements that
    // are inert by now and replace the list with one that lacks them, so they could not be
    // released later.
    if (this.mask) return;
    // Menus that open from the dialog come after it, and stay usable.
    this.inertElements = [...document.body.children].filter(
      (element) => !element.contains(this.el) && !element.hasAttribute('inert'),
    );
    // Inert reaches all descendants, so an element that contains the dialog is left out. Elements
    // that were inert before are left out too, or unblockPage would free what it did not block.
    for (const element of this.inertElements) element.setAttribute('inert', '');
    this.mask = domUtils.before(this.el, '<div class="e_d_mask"></div>');
    // A press beside the dialog would take the focus out of it, and Escape with that.
    this.mask.addEventListener('mousedown', (evt) => evt.preventDefault());
  }

  private unblockPage(): void {
    for (const element of this.inertElements) element.removeAttribute('inert');
    this.inertElements = [];
    domUtils.remove(this.mask);
    this.mask = null;
  }
}
