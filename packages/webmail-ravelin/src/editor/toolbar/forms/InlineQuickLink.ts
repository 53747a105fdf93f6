/*
 * Shows a link's address in an inline layer and reports what the user wants done with it. Clicks
 * and the Enter and Escape keys in the input end in the same handler, which either switches the
 * layer to its editable state or fires an event. The link itself isn't changed here: a listener
 * gets the new address with UpdateLink and has to apply it.
 */
import { createClass } from '../../../class/createClass.ts';
import { extend } from '../../../class/extend.ts';
import { ClickHandler } from '../../../component/ClickHandler.ts';
import { AutoHideClickHandler } from '../../../component/OutsideClickHandler.ts';
import * as domUtils from '../../../dom/domUtils.ts';
import { ComponentRender } from '../../../layers/ComponentRender.ts';
import { InlineLayer, type InlineLayerConfig } from '../../../layers/InlineLayer.ts';
import { type QuickLinkValues, quickLinkTpl } from '../../../templates/editorChrome.ts';

declare module '../../../events/KitEvents.ts' {
  interface KitEvents {
    /** The new address. */
    UpdateLink: string;
    Unlink: undefined;
    CloseQuickLink: undefined;
  }
}

export interface InlineQuickLinkConfig extends InlineLayerConfig {
  cfg_component_render_args: QuickLinkValues;
}

/** The address of a link in the text, with what can be done about it. */
export class InlineQuickLink extends createClass({
  Extends: InlineLayer,
  Implements: [ComponentRender, ClickHandler, AutoHideClickHandler],
}) {
  static override className = 'InlineQuickLink';

  constructor(config: InlineQuickLinkConfig) {
    super(
      extend(config, { cfg_component_render: quickLinkTpl, cfg_remove_on_dispose: 1 as const }),
    );
  }

  override initialize(config: InlineQuickLinkConfig): void {
    super.initialize(config);
    this.on('keydown', (evt) => {
      // While an input method is composing, Enter and Escape belong to it. Keys pressed outside
      // the input keep their usual effect.
      if (evt.isComposing || !(evt.target as Element).matches('input')) return;
      const action = { Enter: 'ok', Escape: 'close' }[evt.key];
      if (!action) return;
      evt.preventDefault();
      // Escape closes the compose window's own layers, too.
      evt.stopPropagation();
      this.domClickHandler(action);
    });
  }

  override domClickHandler(value: string): void {
    if (value === 'edit') this.edit();
    else if (value === 'ok') this.update();
    else if (value === 'unlink') this.fire('Unlink');
    else if (value === 'close') this.fire('CloseQuickLink');
  }

  private edit(): void {
    this._doRender({ editable: true });
    // The focus waits 100 ms after the new render. By then the layer may have been disposed of or
    // may have no input, and either ends the step.
    setTimeout(() => {
      const input = this.objectDisposed ? null : this.findInput();
      // The user was faster.
      if (!input || document.activeElement === input) return;
      input.focus();
      // An empty selection at the end puts the caret behind the address.
      input.setSelectionRange(input.value.length, input.value.length);
    }, 100);
  }

  private update(): void {
    const input = this.findInput();
    // An `ok` while no input is rendered fires nothing. An empty input does fire, with an empty
    // string.
    if (input) this.fire('UpdateLink', input.value);
  }

  private findInput(): HTMLInputElement | null {
    return domUtils.find(this.el, 'input') as HTMLInputElement | null;
  }
}
