import { createMixin } from '../class/Mixin.ts';
import type { Component } from '../component/Component.ts';
import type { Deferred, RejectReason } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import type { EventTargetMembers } from '../events/eventTarget.ts';
import type { FieldTipsValues } from '../templates/controls.ts';
import type { Template } from '../templates/runtime.ts';

export interface FieldTipsMembers {
  cfg_field_tips_render?: Template<FieldTipsValues> | null;
  /** Places the tip. */
  cfg_field_tips_repaint_func?: ((this: Component, tip: HTMLElement) => void) | null;
  /** Without a text, hides the tip. */
  showFieldTips(text?: string | null): void;
  hideFieldTips(): void;
}

const tipsByField = new WeakMap<object, HTMLElement>();

/** A tip in a field, such as why its value was refused. */
export const FieldTips = createMixin<FieldTipsMembers, Component>({
  mixinName: 'FieldTips',

  dispose() {
    this.hideFieldTips();
  },

  members: {
    showFieldTips(text) {
      this.hideFieldTips();
      if (!text || !this.cfg_field_tips_render) return;
      const tip = domUtils.append(this.el, this.cfg_field_tips_render({ text }));
      tipsByField.set(this, tip);
      this.cfg_field_tips_repaint_func?.call(this, tip);
    },

    hideFieldTips() {
      domUtils.remove(tipsByField.get(this));
      tipsByField.delete(this);
    },
  },
});

export interface TextboxFieldTipsMembers extends FieldTipsMembers {
  /** The tip for a missing value. */
  cfg_empty_text?: string | null;
}

/** What the tips of a text box follow. */
export interface TipsTextbox extends Component {
  /** It fires `FocusCommand` when the text box gets the focus. */
  createFocusNav(): EventTargetMembers;
}

interface CustomRefusal extends RejectReason {
  err?: { msg?: string };
}

/** Shows why a text box's value was refused, until the user goes on. */
export const TextboxFieldTips = createMixin<TextboxFieldTipsMembers, TipsTextbox>({
  mixinName: 'TextboxFieldTips',
  members: FieldTips.members,

  initialize() {
    const hide = () => this.hideFieldTips();
    this.createFocusNav().on('FocusCommand', hide);
    this.on('BeforeSetValue BeforeClear BeforeValidate', hide);
    this.on('Validate', (validation) => {
      (validation as Deferred<unknown>).otherwise((error) => {
        if (this.objectDisposed) return;
        const { reason, err } = (error ?? {}) as Partial<CustomRefusal>;
        if (reason === 'EMPTY_REJECT') this.showFieldTips(this.cfg_empty_text);
        if (reason === 'CUSTOM_VALIDATE_REJECT') this.showFieldTips(err?.msg);
      });
    });
  },

  dispose() {
    this.hideFieldTips();
  },
});
