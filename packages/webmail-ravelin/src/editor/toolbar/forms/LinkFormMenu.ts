/*
 * Puts LinkForm into a menu and fires SubmitLink or CancelLink, neither of which carries the
 * values. The ok button and Enter in an input lead to the same event, so a listener handles both
 * alike. The handlers only fire and don't hide the menu.
 */
import { createClass } from '../../../class/createClass.ts';
import { extend } from '../../../class/extend.ts';
import type { ComponentConfig } from '../../../component/Component.ts';
import { FormInLayer } from '../../../form/FormInLayer.ts';
import { Menu, type MenuConfig } from '../../../menus/Menu.ts';
import { linkFormTpl } from '../../../templates/menus.ts';
import { LinkForm } from './LinkForm.ts';

declare module '../../../events/KitEvents.ts' {
  interface KitEvents {
    SubmitLink: undefined;
    CancelLink: undefined;
  }
}

/** A form for a link. Whoever opened it reads its values. */
export class LinkFormMenu extends createClass({ Extends: Menu, Implements: [FormInLayer] }) {
  static override className = 'LinkFormMenu';

  constructor(config: MenuConfig = {}) {
    super(
      extend(config, {
        cfg_component: { type: LinkForm },
        cfg_fixed_width: 1 as const,
        cfg_class_name: 'e_m_wrap e_linkform_m_wrap',
        cfg_content_render: linkFormTpl,
      }),
    );
  }

  override initialize(config: ComponentConfig): void {
    super.initialize(config);
    // So that a typed or pasted address replaces the one that is there.
    this.on('AfterShow', () => (document.activeElement as HTMLInputElement | null)?.select?.());
    this.on('keydown', (evt) => {
      // An Enter that confirms a composed word must not submit the form, and Enter on a button
      // keeps its own effect.
      if (evt.key !== 'Enter' || evt.isComposing || !(evt.target as Element).matches('input'))
        return;
      // Keeps the browser from acting on Enter as well, such as by submitting a surrounding form.
      evt.preventDefault();
      this.fire('SubmitLink');
    });
  }

  override domClickHandler(value: string): void {
    if (value === 'ok') this.fire('SubmitLink');
    else if (value === 'cancel') this.fire('CancelLink');
  }
}
