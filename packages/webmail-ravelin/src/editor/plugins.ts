import {
  placeHolderTpl,
  sourceCloseTrigger,
  virtualHorizontalScrollbarTpl,
  virtualToolbarTpl,
} from '../templates/editorChrome.ts';
import type { EditorPluginClass } from './types.ts';

/** Every plug-in of the kit, by name. They are initialised in this order. */
const plugins = {} satisfies Record<string, EditorPluginClass>;

export const pluginRegistry = {
  ...plugins,
  placeHolderTpl,
  sourceCloseTrigger,
  virtualHorizontalScrollbarTpl,
  virtualToolbarTpl,
};

export const allPlugins: readonly EditorPluginClass[] = Object.values(plugins);
