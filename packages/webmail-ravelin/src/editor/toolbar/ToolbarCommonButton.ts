/*
 * Joins the plain component with the shared button behaviour and hands each click to the
 * configured handler. The mixin wraps `domClickHandler` at the start, so clicks on a disabled
 * button don't get this far.
 */
import { createClass } from '../../class/createClass.ts';
import { Component } from '../../component/Component.ts';
import {
  type ToolbarButton,
  ToolbarButtonMix,
  type ToolbarButtonSettings,
} from './ToolbarButtonMix.ts';

export type ToolbarCommonButtonConfig = ToolbarButtonSettings<{
  onClick?: (this: ToolbarButton, ...clickArgs: unknown[]) => void;
}>;

/** A button that runs a command. */
export class ToolbarCommonButton extends createClass({
  Extends: Component,
  Implements: [ToolbarButtonMix],
}) {
  static override className = 'ToolbarCommonButton';

  declare private onClick: ToolbarCommonButtonConfig['onClick'] | null;

  constructor(config: ToolbarCommonButtonConfig) {
    super(config);
  }

  override domClickHandler(...clickArgs: unknown[]): void {
    this.onClick?.apply(this, clickArgs);
    // Fired after the handler, so listeners such as the folding menu close only once the command
    // has run.
    this.fire('ClickToolbarButton');
  }
}
