/*
 * Ties a dialog to the state of the form inside it. OK and Enter submit the form, and the dialog
 * stays open until that succeeds. While the form is working, Escape, Cancel and the close icon
 * have no effect. A loading area in the markup, if there is one, follows each submission.
 */
import { createClass } from '../class/createClass.ts';
import type { Component } from '../component/Component.ts';
import { AjaxTargetLoading } from '../component/TargetLoading.ts';
import * as domUtils from '../dom/domUtils.ts';
import type { Form } from '../form/Form.ts';
import { FormInLayer } from '../form/FormInLayer.ts';
import { Dialog, type DialogConfig } from './Dialog.ts';

/** A dialog around the form in `cfg_component`. It closes when the form is submitted. */
export class FormDialog extends createClass({ Extends: Dialog, Implements: [FormInLayer] }) {
  static override className = 'FormDialog';

  declare private loading: AjaxTargetLoading | null;

  constructor(config: DialogConfig = {}) {
    super(config);
  }

  override initialize(config: DialogConfig & { cfg_dom_node: HTMLElement }): void {
    super.initialize(config);
    this.loading = null;
    this.on('EscKeyHide', (_, event) => {
      if (this.isWorking()) event.stopImmediatePropagation();
    });
    this.on('keydown', (evt) => {
      const isInField = (evt.target as Element).matches('input, [role=checkbox]');
      // During text composition Enter confirms the composed text, so it must not submit. A
      // textarea doesn't match the selector and keeps Enter for new lines.
      if (evt.key !== 'Enter' || evt.isComposing || !isInField) return;
      // The key would go on to what has the focus after the dialog.
      evt.preventDefault();
      this.domClickHandler('ok');
    });
  }

  override _createComponent(): Component | null {
    const loadingNode = domUtils.find(this.el, '[_load_t]');
    this.loading = loadingNode
      ? this.registerChild(
          new AjaxTargetLoading({
            cfg_target: loadingNode,
            cfg_target_error: domUtils.find(this.el, '[_load_e]'),
          }),
        )
      : null;
    const form = super._createComponent();
    // The field is read at submit time, so the event has no effect here without a loading node or
    // after dispose has cleared it.
    form?.on('SubmitForm', ({ deferred }) => void this.loading?.processDeferred(deferred));
    return form;
  }

  override domClickHandler(value: string): void {
    // The second click of a double click must not submit again.
    if (this.isHiding()) return;
    if (value === 'ok') {
      this.getForm()
        ?.submit()
        .then(() => {
          // The submission can succeed after the dialog was disposed, when there is nothing left
          // to hide.
          if (!this.objectDisposed) this.hide();
        });
    } else if ((value === 'cancel' || value === 'close') && !this.isWorking()) {
      this.hide();
    }
  }

  override dispose(): void {
    this.loading = null;
    super.dispose();
  }

  private getForm(): Form | null {
    return this.getComponent() as Form | null;
  }

  private isWorking(): boolean {
    // Without a form nothing can be running, so cancelling stays possible.
    return this.getForm()?.isWorking() ?? false;
  }
}
