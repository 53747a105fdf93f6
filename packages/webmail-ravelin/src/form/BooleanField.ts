/*
 * Keeps a true or false value in the element's `aria-checked` attribute, with no second copy to
 * keep in step. A click on the `select` command and the space key both end in `toggle`, which also
 * marks the field dirty; setting the value from code does not.
 */
import { createClass } from '../class/createClass.ts';
import { ClickHandler } from '../component/ClickHandler.ts';
import { Component } from '../component/Component.ts';
import { Field } from './Field.ts';
import type { FieldConfig } from './Textbox.ts';

/** A check box. */
export class BooleanField extends createClass({
  Extends: Component,
  Implements: [Field, ClickHandler],
}) {
  static override className = 'BooleanField';

  constructor(config: FieldConfig) {
    super(config);
  }

  override initialize(config: FieldConfig): void {
    super.initialize(config);
    this.el.setAttribute('role', 'checkbox');
    this.el.tabIndex = 0;
    this.setValue(false);
  }

  override afterInitialize(): void {
    super.afterInitialize();
    this.setDefaultValue();
    const keyNav = this.createKeyNav();
    keyNav.addShortcut('space', 'select');
    keyNav.on('KeyCommand', ({ evt }) => {
      // Otherwise the space key would also scroll the page.
      evt.preventDefault();
      this.toggle();
    });
  }

  override getValue(): boolean {
    return this.el.getAttribute('aria-checked') === 'true';
  }

  override setValue(value: unknown): void {
    // Goes by truthiness: 0, null and an empty string switch it off, but the text 'false' switches
    // it on.
    this.el.setAttribute('aria-checked', String(!!value));
  }

  override clear(): void {
    if (!this.setDefaultValue()) this.setValue(false);
  }

  override setTabindex(tabIndex: number): void {
    this.el.tabIndex = tabIndex;
  }

  override domClickHandler(value: string): void {
    if (value === 'select') this.toggle();
  }

  private toggle(): void {
    this.setValue(!this.getValue());
    // Comes after the new value is stored, so `ChangeField` handlers that read the field see the
    // new state.
    this.makeDirty(this.getValue());
  }
}
