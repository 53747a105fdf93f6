import { abstractFunc } from '../class/abstractFunc.ts';
import { createClass } from '../class/createClass.ts';
import { extend } from '../class/extend.ts';
import { ClickHandler } from '../component/ClickHandler.ts';
import { Component } from '../component/Component.ts';
import { Lockable, type LockableMembers } from '../component/Lockable.ts';
import { Deferred } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import { LocalLayer } from '../layers/LocalLayer.ts';
import { Field } from './Field.ts';
import type { FieldConfig } from './Textbox.ts';

export interface MenuSelectorConfig extends FieldConfig {
  cfg_lock_methods?: LockableMembers['cfg_lock_methods'];
  cfg_lock?: LockableMembers['cfg_lock'];
  /** Converts what is set into what is stored. It can return a deferred. */
  cfg_convert_value_func?: (this: MenuSelector, value: unknown) => unknown;
  /** The class of the element while the menu is open. */
  cfg_active_cls?: string;
  /** Returns the element at which the menu opens. */
  cfg_get_trigger_func?: (this: MenuSelector) => HTMLElement | null;
}

/** A field whose value is chosen from a menu. Subclasses open it in `showMenu`. */
export class MenuSelector extends createClass({
  Extends: Component,
  Implements: [LocalLayer, ClickHandler, Field, Lockable],
}) {
  static override className = 'MenuSelector';

  declare cfg_convert_value_func: MenuSelectorConfig['cfg_convert_value_func'] | null;
  declare cfg_active_cls: string | null | undefined;
  declare cfg_get_trigger_func: MenuSelectorConfig['cfg_get_trigger_func'] | null;
  declare private value: unknown;

  constructor(config: MenuSelectorConfig) {
    super(extend(config, { cfg_lock_methods: ['showMenu'] }));
  }

  override initialize(config: MenuSelectorConfig): void {
    super.initialize(config);
    this.value = undefined;
    const opener = this.getOpener();
    opener.tabIndex = 0;
    opener.setAttribute('role', 'button');
    opener.setAttribute('aria-haspopup', 'true');
  }

  override afterInitialize(): void {
    super.afterInitialize();
    this.setDefaultValue();
  }

  override getValue(_args?: unknown): unknown {
    return this.getSelectedValue();
  }

  /** Also while the field is optional and switched off. */
  getSelectedValue(): unknown {
    return typeof this.value === 'string' ? this.value.trim() : this.value;
  }

  /** Resolves with whether the value has changed. */
  override setValue(value: unknown): Deferred<boolean> {
    return Deferred.createResolvedDeferred()
      .then(() =>
        this.cfg_convert_value_func ? this.cfg_convert_value_func.call(this, value) : value,
      )
      .then((converted) => {
        const previous = this.value;
        this.value = converted;
        return !isSameValue(previous, converted);
      });
  }

  override clear(): void {
    this.setLock(false);
    if (!this.setDefaultValue()) this.setValue('');
  }

  override setTabindex(tabIndex: number): void {
    this.getOpener().tabIndex = tabIndex;
  }

  /** Opens the menu. */
  showMenu(_menuId: string): unknown {
    return abstractFunc.call(this);
  }

  override domClickHandler(value: string): void {
    if (value === 'open') this.showMenu('SELECTOR_MENU');
  }

  /** The element that looks like a selector: this one, or the first inside it. */
  getOpener(): HTMLElement {
    const isOpener = domUtils.hasClass(this.el, 'e_selector');
    return (isOpener ? null : domUtils.find(this.el, '.e_selector')) ?? this.el;
  }
}

/** A number and its decimal text are the same value, and so are all ways to have none. */
function isSameValue(one: unknown, other: unknown): boolean {
  if ((one ?? null) === (other ?? null)) return true;
  const isPlain = [one, other].every((value) => ['string', 'number'].includes(typeof value));
  return isPlain && String(one) === String(other);
}
