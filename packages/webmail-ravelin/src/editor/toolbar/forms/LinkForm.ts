import { Deferred } from '../../../deferred/Deferred.ts';
import * as domUtils from '../../../dom/domUtils.ts';
import { Form, type FormConfig } from '../../../form/Form.ts';
import { Textbox } from '../../../form/Textbox.ts';
import { getMessage } from '../../../i18n/ravelinI18next.ts';
import { isScriptUrl } from '../../../utils/isScriptUrl.ts';

export interface LinkValues {
  href: string;
  /** Missing where the form has no field for it. */
  text?: string;
}

/** The address of a link, and its text if the form was rendered with a field for that. */
export class LinkForm extends Form {
  static override className = 'LinkForm';

  constructor(config: FormConfig) {
    super(config);
  }

  override _initFields(): void {
    this.appendItem({
      name: 'href',
      cfg_component_type: Textbox,
      cfg_component_args: {
        cfg_dom_node: domUtils.find(this.el, '.e_linkform_field_href'),
        cfg_default_value: 'http://',
        cfg_validate_func: refuseScriptUrl,
      },
    });
    const textNode = domUtils.find(this.el, '.e_linkform_field_text');
    if (!textNode) return;
    this.appendItem({
      name: 'text',
      cfg_component_type: Textbox,
      cfg_component_args: { cfg_dom_node: textNode },
    });
  }
}

function refuseScriptUrl(url: string): Deferred<unknown> {
  return isScriptUrl(url)
    ? Deferred.createRejectedDeferred({ msg: getMessage('editor.link.invalid') })
    : Deferred.createResolvedDeferred();
}
