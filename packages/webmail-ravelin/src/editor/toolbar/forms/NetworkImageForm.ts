/*
 * Asks for the address of a picture, with a form of one field and a menu that holds it. Clicks on
 * ok and cancel and the key commands of the textbox are fired as one event, ClickNetworkImageForm,
 * whose data tells which of the two it was. A listener therefore needs a single handler for mouse
 * and keyboard.
 */
import { createClass } from '../../../class/createClass.ts';
import { extend } from '../../../class/extend.ts';
import { ClickHandler } from '../../../component/ClickHandler.ts';
import * as domUtils from '../../../dom/domUtils.ts';
import { Form, type FormConfig } from '../../../form/Form.ts';
import { OkCancelTextbox } from '../../../form/OkCancelTextbox.ts';
import { Menu, type MenuConfig } from '../../../menus/Menu.ts';
import { networkImageFormTpl } from '../../../templates/menus.ts';

declare module '../../../events/KitEvents.ts' {
  interface KitEvents {
    /** `ok` or `cancel`. */
    ClickNetworkImageForm: string;
  }
}

/** The address of a picture in the web. */
export class NetworkImageForm extends createClass({ Extends: Form, Implements: [ClickHandler] }) {
  static override className = 'NetworkImageForm';

  constructor(config: FormConfig) {
    super(config);
  }

  override _initFields(): void {
    this.appendItem({
      name: 'href',
      cfg_component_type: OkCancelTextbox,
      cfg_component_args: {
        cfg_dom_node: domUtils.find(this.el, '.e_network_img_href'),
        cfg_default_value: 'http://',
      },
    }).then((field) => {
      // The field is delivered through `then`, so its key commands are heard from that moment on.
      field.on('OkCancelKeyCommand', ({ command }) => {
        this.fire('ClickNetworkImageForm', command);
      });
    });
  }

  override domClickHandler(value: string): void {
    // Clicks with other values are dropped, since the event promises one of these two.
    if (value === 'ok' || value === 'cancel') this.fire('ClickNetworkImageForm', value);
  }
}

/**
 * Unlike LinkFormMenu, it adds no handlers of its own: the form fires the event itself.
 */
export class NetworkImageMenu extends Menu {
  static override className = 'NetworkImageMenu';

  constructor(config: MenuConfig = {}) {
    super(
      extend(config, {
        cfg_component: { type: NetworkImageForm },
        cfg_fixed_width: 1 as const,
        cfg_class_name: 'e_m_wrap e_network_img_m_wrap',
        cfg_content_render: networkImageFormTpl,
      }),
    );
  }
}
