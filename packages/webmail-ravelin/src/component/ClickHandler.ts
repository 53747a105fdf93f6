import { createMixin } from '../class/Mixin.ts';
import { findSelfOrParents } from '../dom/find.ts';
import { eventHelper } from '../events/eventHelper.ts';
import { BehaviorCollector } from '../log/BehaviorCollector.ts';
import type { Component } from './Component.ts';

export interface ClickMembers {
  /** Reports each click to the behaviour collector. */
  cfg_auto_event_tracker?: boolean | 0 | 1 | null;
  /** `value` is what the clicked element names in its `_clk` attribute. */
  domClickHandler?(value: string, node: HTMLElement, evt: MouseEvent): void;
}

/** Passes on clicks on the component's own elements, but not those in a component inside it. */
export const ClickHandler = createMixin<ClickMembers, Component>({
  mixinName: 'ClickHandler',

  initialize() {
    this.on('click', (evt) => {
      const { node, value } = eventHelper.getClick(evt.target as Node, this.el);
      if (!node || findSelfOrParents(node, '[jstype]', this.el) !== this.el) return;
      // The handler may dispose the component.
      const isTracked = this.cfg_auto_event_tracker;
      this.domClickHandler?.(value, node, evt);
      if (isTracked) BehaviorCollector.trackEvent(this, node.getAttribute('_te') || value, 'click');
    });
    // Browsers do this only for elements that are buttons.
    this.on('keydown', (evt) => {
      const node = evt.target as HTMLElement;
      const isPress = (evt.key === 'Enter' || evt.key === ' ') && node.matches('[role=button]');
      if (!isPress || evt.defaultPrevented) return;
      evt.preventDefault();
      if (!evt.repeat) node.click();
    });
  },

  members: {},
});
