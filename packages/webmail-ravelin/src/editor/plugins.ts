import {
  placeHolderTpl,
  sourceCloseTrigger,
  virtualHorizontalScrollbarTpl,
  virtualToolbarTpl,
} from '../templates/editorChrome.ts';
import { ImagePaste } from './image/ImagePaste.ts';
import { ImageResize } from './image/ImageResize.ts';
import { ImageUpload } from './image/ImageUpload.ts';
import { QuickImage } from './image/QuickImage.ts';
import { InsertHtml } from './insert/InsertHtml.ts';
import { InsertParagraph } from './insert/InsertParagraph.ts';
import { Paste } from './paste/Paste.ts';
import { SelectAll } from './removeFormat/SelectAll.ts';
import { KeepScrollTop } from './scroll/KeepScrollTop.ts';
import { KeyStrokes } from './scroll/KeyStrokes.ts';
import { CollapseButton } from './toolbar/CollapseButton.ts';
import { EditorTips } from './toolbar/EditorTips.ts';
import { Enhance } from './toolbar/Enhance.ts';
import { VirtualToolbar } from './toolbar/VirtualToolbar.ts';
import type { EditorPluginClass } from './types.ts';
import { Undo } from './undo/Undo.ts';

/** Every plug-in of the kit, by name. They are initialised in this order. */
const plugins = {
  collapseButton: CollapseButton,
  editorTips: EditorTips,
  enhance: Enhance,
  imagePaste: ImagePaste,
  imageResize: ImageResize,
  imageUpload: ImageUpload,
  insertHtml: InsertHtml,
  insertParagraph: InsertParagraph,
  keepScrollTop: KeepScrollTop,
  keyStrokes: KeyStrokes,
  paste: Paste,
  quickImage: QuickImage,
  selectAll: SelectAll,
  undo: Undo,
  virtualToolbar: VirtualToolbar,
} satisfies Record<string, EditorPluginClass>;

export const pluginRegistry = {
  ...plugins,
  placeHolderTpl,
  sourceCloseTrigger,
  virtualHorizontalScrollbarTpl,
  virtualToolbarTpl,
};

export const allPlugins: readonly EditorPluginClass[] = Object.values(plugins);
