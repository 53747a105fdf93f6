import { createMixin } from '../class/Mixin.ts';
import type { Component } from '../component/Component.ts';
import * as domUtils from '../dom/domUtils.ts';

/**
 * For lists with an element `e_floating_select_box`: it frames the item under the pointer, and a
 * click on it is one on that item.
 */
export const FloatingSelectBox = createMixin<object, Component>({
  mixinName: 'FloatingSelectBox',

  initialize() {
    const box = domUtils.find(this.el, '.e_floating_select_box');
    if (!box) return;
    this.on('mouseover', (evt) => {
      const item = domUtils.findSelfOrParents(evt.target as Node, '.e_list_item', this.el);
      if (!item) return;
      box.setAttribute('_id', item.getAttribute('_id') ?? '');
      domUtils.show(box);
      domUtils.setStyles(box, { ...domUtils.getPosition(item, box.offsetParent) });
    });
    this.on('mouseleave', () => domUtils.hide(box));
  },

  members: {},
});
