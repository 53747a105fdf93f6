import { createMixin } from '../../class/Mixin.ts';
import { separator } from '../../templates/editorChrome.ts';
import type { Editor } from '../types.ts';
import { toolbarButtonType } from './toolbarButtonType.ts';

/** For the editor: a `|` in the toolbar's configuration is a separator. */
export const ToolbarDefaultButtonMix = createMixin({
  mixinName: 'ToolbarDefaultButtonMix',

  initialize() {
    // The editor itself has this method, which a mixin can't ask for.
    (this as Partial<Editor>).addButton?.({
      name: '|',
      cfg_component_html: separator(),
      cfg_button_type: toolbarButtonType.SEPARATOR,
    });
  },

  members: {},
});
