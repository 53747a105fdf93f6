/*
 * Turns the input or textarea inside an element into a form field. Typing and setting a value both
 * end in `textChanged`, which switches the placeholder and fires `ChangeText`, but only the input
 * event marks the field dirty here. Reading and validating use the same text, trimmed as
 * `cfg_trim` says. `initialize` must find the input before a default value can be filled in, which
 * is why that waits for `afterInitialize`.
 */
import { createClass } from '../class/createClass.ts';
import { extend } from '../class/extend.ts';
import { ClickHandler } from '../component/ClickHandler.ts';
import { Component, type ComponentConfig } from '../component/Component.ts';
import { Deferred, type RejectReason } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import { FocusNavOwner } from '../keys/FocusNav.ts';
import { TextboxFieldTips, type TextboxFieldTipsMembers } from '../layers/FieldTips.ts';
import { textboxErrorTipsTpl } from '../templates/controls.ts';
import { Field, type FieldMembers } from './Field.ts';

export type FieldConfig = ComponentConfig &
  Partial<Pick<FieldMembers, 'name' | 'cfg_default_value' | 'cfg_disable_get_value'>>;

export interface TextboxConfig
  extends FieldConfig,
    Partial<Omit<TextboxFieldTipsMembers, 'showFieldTips' | 'hideFieldTips'>> {
  /** Values are trimmed by default. */
  cfg_trim?: 0 | 1;
  /** Refuses an empty value with `EMPTY_REJECT`. */
  cfg_required?: boolean | 0 | 1;
  /** Can return a deferred. Its rejection is the `err` of a `CUSTOM_VALIDATE_REJECT`. */
  cfg_validate_func?: (this: Textbox, value: string) => unknown;
}

/**
 * A validator that rejects with `{ msg: 'Too long' }` gives `{ reason: 'CUSTOM_VALIDATE_REJECT',
 * err: { msg: 'Too long' } }`.
 */
export interface CustomValidateReason extends RejectReason {
  reason: 'CUSTOM_VALIDATE_REJECT';
  /** Its `msg` is shown to the user. */
  err: unknown;
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    /** The text of a text box, however it changed. */
    ChangeText: string;
    /**
     * Carries the value as it was passed, not yet a string, while the input still holds its old
     * text.
     */
    BeforeSetValue: unknown;
    BeforeClear: undefined;
    BeforeValidate: undefined;
    Validate: Deferred<unknown>;
  }
}

/** A field on an element with a text input inside. */
export class Textbox extends createClass({
  Extends: Component,
  Implements: [Field, ClickHandler, FocusNavOwner, TextboxFieldTips],
}) {
  static override className = 'Textbox';

  declare cfg_trim: 0 | 1;
  declare cfg_required: TextboxConfig['cfg_required'] | null;
  declare cfg_validate_func: TextboxConfig['cfg_validate_func'] | null;
  declare protected input: HTMLInputElement | HTMLTextAreaElement;

  constructor(config: TextboxConfig) {
    // These are defaults that give way to the config, so the 0 that a `Textarea` puts in for
    // `cfg_trim` survives.
    super(extend(config, { cfg_trim: 1 as const, cfg_field_tips_render: textboxErrorTipsTpl }));
  }

  override initialize(config: TextboxConfig): void {
    super.initialize(config);
    const input = domUtils.find(this.el, 'input, textarea');
    if (!input) throw new Error(`${this.__CLASS_NAME} has no text input`);
    this.input = input as Textbox['input'];
    // Assigning `input.value` in a program raises no input event, so `setValue` doesn't make the
    // field dirty through this handler.
    this.on('input', () => {
      this.makeDirty();
      this.textChanged();
    });
  }

  override afterInitialize(): void {
    super.afterInitialize();
    this.setDefaultValue();
  }

  getInputValue(isTrimmed?: boolean | 0 | 1 | null): string {
    return isTrimmed ? this.input.value.trim() : this.input.value;
  }

  /** Calls the handler whenever the text changes, also when the program changes it. */
  bindTextChange(handler: (text: string) => void): void {
    this.on('ChangeText', handler);
  }

  focus(): void {
    this.input.focus();
  }

  override getValue(_args?: unknown): unknown {
    return this.getInputValue(this.cfg_trim);
  }

  override setValue(value: unknown): void {
    this.fire('BeforeSetValue', value);
    // Null and undefined empty the box, while 0 and false are written as '0' and 'false'.
    this.input.value = String(value ?? '');
    this.textChanged();
  }

  override clear(): void {
    this.fire('BeforeClear');
    // Without a default to return to, the text is emptied through `setValue`, so that listeners
    // and the placeholder follow.
    if (!this.setDefaultValue()) this.setValue('');
  }

  override validate(_submitArgs?: unknown): Deferred<unknown> {
    this.fire('BeforeValidate');
    const validation = this.checkValue();
    // The check may still be running at this point, so listeners have to wait for the deferred to
    // learn its result.
    this.fire('Validate', validation);
    return validation;
  }

  override setTabindex(tabIndex: number): void {
    this.input.tabIndex = tabIndex;
  }

  override domClickHandler(value: string): void {
    if (value === 'focus') this.focus();
  }

  private textChanged(): void {
    const text = this.getInputValue();
    const placeholder = domUtils.find(this.el, '.e_textbox_place');
    // The text is untrimmed here: a single space hides the placeholder, and `ChangeText` reports
    // it.
    if (text) domUtils.hide(placeholder);
    else domUtils.show(placeholder);
    this.fire('ChangeText', text);
  }

  private checkValue(): Deferred<unknown> {
    const value = this.getInputValue(this.cfg_trim);
    // With trimming on, a box of nothing but spaces counts as empty; with `cfg_trim` 0 it passes.
    if (this.cfg_required && !value) {
      const reason: RejectReason = { reason: 'EMPTY_REJECT' };
      return Deferred.createRejectedDeferred(reason);
    }
    // Starting from a resolved deferred lets the validator return a plain value or a deferred, and
    // its rejection is wrapped below in either case.
    return Deferred.createResolvedDeferred()
      .then(() => this.cfg_validate_func?.(value))
      .then(null, (err) => {
        const reason: CustomValidateReason = { reason: 'CUSTOM_VALIDATE_REJECT', err };
        return Deferred.createRejectedDeferred(reason);
      });
  }
}
