import { createMixin } from '../class/Mixin.ts';
import type { Component } from './Component.ts';

/** A press in the component leaves the focus and the selection where they are. */
export const MsdnPreventMix = createMixin<object, Component>({
  mixinName: 'MsdnPreventMix',

  initialize() {
    this.el.setAttribute('_msdn', '1');
    this.on('mousedown', (evt) => {
      if (!(evt.target as Element).matches('input')) evt.preventDefault();
    });
  },

  members: {},
});
