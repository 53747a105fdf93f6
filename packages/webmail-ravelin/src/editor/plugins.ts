/*
 * Gathers the plug-in classes in one table and derives both exports from it: a registry for access
 * by name, which also holds pieces of the editor's chrome, and a plain list of the classes. The
 * place of an entry in the table sets its place in the list, while the order of the imports has no
 * effect. A new plug-in therefore needs an import and one entry, put before those that must not
 * get an event first. The satisfies check tests every entry as a plug-in class, yet keeps its
 * exact type under its key.
 */
import {
  placeHolderTpl,
  sourceCloseTrigger,
  virtualHorizontalScrollbarTpl,
  virtualToolbarTpl,
} from '../templates/editorChrome.ts';
import { SmartCorrect } from './correction/SmartCorrect.ts';
import { SpellCheck } from './correction/SpellCheck.ts';
import { BaseStyle } from './format/BaseStyle.ts';
import { Font } from './format/Font.ts';
import { FormatMatch } from './format/FormatMatch.ts';
import { Indent } from './format/Indent.ts';
import { Justify } from './format/Justify.ts';
import { LineHeight } from './format/LineHeight.ts';
import { Link } from './format/Link.ts';
import { List } from './format/List.ts';
import { MixMore } from './format/MixMore.ts';
import { Paragraph } from './format/Paragraph.ts';
import { PlaceHolder } from './format/PlaceHolder.ts';
import { QuickLink } from './format/QuickLink.ts';
import { Source } from './format/Source.ts';
import { SuperSub } from './format/SuperSub.ts';
import { TextIndent } from './format/TextIndent.ts';
import { ImagePaste } from './image/ImagePaste.ts';
import { ImageResize } from './image/ImageResize.ts';
import { ImageUpload } from './image/ImageUpload.ts';
import { QuickImage } from './image/QuickImage.ts';
import { ClickedLine } from './insert/ClickedLine.ts';
import { InsertHtml } from './insert/InsertHtml.ts';
import { InsertParagraph } from './insert/InsertParagraph.ts';
import { TabSpaces } from './insert/TabSpaces.ts';
import { AutoAt } from './mention/AutoAt.ts';
import { Paste } from './paste/Paste.ts';
import { RemoveFormat } from './removeFormat/RemoveFormat.ts';
import { SelectAll } from './removeFormat/SelectAll.ts';
import { AutoHeight } from './scroll/AutoHeight.ts';
import { KeepScrollTop } from './scroll/KeepScrollTop.ts';
import { KeyStrokes } from './scroll/KeyStrokes.ts';
import { ScrollIntoView } from './scroll/ScrollIntoView.ts';
import { QuickTable } from './table/QuickTable.ts';
import { TableAction } from './table/TableAction.ts';
import { TableBorderDrag } from './table/TableBorderDrag.ts';
import { TableCommand } from './table/TableCommand.ts';
import { TableSelection } from './table/TableSelection.ts';
import { TextBehindTable } from './table/TextBehindTable.ts';
import { CollapseButton } from './toolbar/CollapseButton.ts';
import { EditorTips } from './toolbar/EditorTips.ts';
import { Enhance } from './toolbar/Enhance.ts';
import { VirtualToolbar } from './toolbar/VirtualToolbar.ts';
import type { EditorPluginClass } from './types.ts';
import { Undo } from './undo/Undo.ts';

/** Every plug-in of the kit, by name. They are initialised in this order. */
const plugins = {
  autoAt: AutoAt,
  autoHeight: AutoHeight,
  // A click on a marked word does nothing else.
  spellCheck: SpellCheck,
  clickedLine: ClickedLine,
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
  scrollIntoView: ScrollIntoView,
  quickImage: QuickImage,
  removeFormat: RemoveFormat,
  selectAll: SelectAll,
  tableCommand: TableCommand,
  // A press on a border is not one on a cell.
  tableBorderDrag: TableBorderDrag,
  tableSelection: TableSelection,
  tableAction: TableAction,
  quickTable: QuickTable,
  undo: Undo,
  // The undo level before it has to know the caret.
  textBehindTable: TextBehindTable,
  baseStyle: BaseStyle,
  font: Font,
  formatMatch: FormatMatch,
  indent: Indent,
  justify: Justify,
  lineHeight: LineHeight,
  link: Link,
  list: List,
  mixMore: MixMore,
  paragraph: Paragraph,
  placeHolder: PlaceHolder,
  quickLink: QuickLink,
  source: Source,
  superSub: SuperSub,
  textIndent: TextIndent,
  virtualToolbar: VirtualToolbar,
  smartCorrect: SmartCorrect,
  // All others may take the key before.
  tabSpaces: TabSpaces,
} satisfies Record<string, EditorPluginClass>;

/**
 * The four chrome entries stand beside the plug-ins but are not in the table above, so they skip
 * its type check and do not appear in allPlugins. They are written after the spread: one that
 * shared its key with a plug-in would hide that plug-in here, while the list would still hold it.
 * Keys must stay distinct, as placeHolder and placeHolderTpl are.
 */
export const pluginRegistry = {
  ...plugins,
  placeHolderTpl,
  sourceCloseTrigger,
  virtualHorizontalScrollbarTpl,
  virtualToolbarTpl,
};

/**
 * Built from the table and not from the registry, so that only classes get in. Object.values
 * returns string keys in the order they were written: autoAt is at index 0, spellCheck at 2 and so
 * ahead of clickedLine at 3. A key that looks like an integer would jump to the front, whatever
 * its line.
 */
export const allPlugins: readonly EditorPluginClass[] = Object.values(plugins);
