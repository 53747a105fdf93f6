/*
 * Shows a component at a calculated place inside a given container and disposes it after hiding.
 * Showing repaints first, then sets the position, and only then runs the base class's own
 * preparation.
 */
import { createClass } from '../class/createClass.ts';
import { Component, type ComponentConfig } from '../component/Component.ts';
import { calcPosition } from '../component/calcPosition.ts';
import type { HideArgs, PlacementArgs, ShowArgs } from '../component/showArgs.ts';
import type { Deferred } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import { Repaint } from './Repaint.ts';

export interface InlineLayerConfig extends ComponentConfig {
  /** The element in which the layer is placed. */
  cfg_inline_container: HTMLElement;
}

/** A layer in a container, such as the options after pasting. It shows once. */
export class InlineLayer extends createClass({ Extends: Component, Implements: [Repaint] }) {
  static override className = 'InlineLayer';

  declare cfg_inline_container: HTMLElement;

  constructor(config: InlineLayerConfig) {
    super(config);
  }

  reposition(args: PlacementArgs): void {
    const { el: layerNode, cfg_inline_container: container } = this;
    // The layer's own node and container come after the spread, so they win over values of the
    // same name in `args`.
    const { top, left } = calcPosition({ ...args, layerNode, container });
    domUtils.setStyles(layerNode, { top, left });
  }

  override _beforeShow(args: ShowArgs): Deferred<unknown> {
    return this._repaint()
      .then(() => this.reposition(args))
      .then(() => super._beforeShow(args));
  }

  override hide(args?: HideArgs): Deferred {
    return super.hide(args).then((value) => {
      // The timer moves the disposal to a later task, so code that runs directly on the result of
      // `hide` still has a layer that is not disposed.
      setTimeout(() => this.dispose());
      return value;
    });
  }
}
