import { BaseObject } from '../../class/BaseObject.ts';
import { findSelfOrParents } from '../../dom/domUtils.ts';
import { menuButton } from '../../templates/editorChrome.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { ToolbarButton } from '../toolbar/ToolbarButtonMix.ts';
import { ToolbarBullistButton, ToolbarNumlistButton } from '../toolbar/ToolbarListButtons.ts';
import type { Editor, EditorCommand } from '../types.ts';
import {
  adjustList,
  createList,
  createNewList,
  getMarker,
  isList,
  outdentItem,
} from './listStructure.ts';
import { changeSelectedBlocks, withoutNextLine } from './selectedBlocks.ts';

type ListTag = 'ol' | 'ul';

/** Enter in an empty item leaves the list, or its innermost one. */
const keyCommands: Record<string, string | undefined> = {
  tabDown: 'indentlist',
  shiftTabDown: 'outdentlist',
  enterDown: 'outdentlist',
};

/** A block of these holds the list instead of becoming an item. */
const notExchange = ['TD', 'PRE', 'BLOCKQUOTE', 'TH'];

/** Numbered and bulleted lists. */
export class List extends BaseObject {
  static override className = 'List';

  initPlugin(editor: Editor): void {
    editor.commands.numlist = createListCommand('ol', 'decimal');
    editor.commands.bullist = createListCommand('ul', 'disc');
    addButtons(editor);

    const takeOver =
      (move: (editor: Editor) => true | undefined) =>
      (_data: unknown, event: { stopImmediatePropagation(): void }) => {
        if (move(editor)) event.stopImmediatePropagation();
      };
    editor.on('BeforeIncreaseIndent', takeOver(indentSelection));
    editor.on('BeforeDecreaseIndent', takeOver(outdentSelection));
    editor.getKeyNav().on('KeyCommand', ({ command, evt }) => {
      const name = keyCommands[command];
      const items = name ? getSelectedListItems(editor) : [];
      const [first] = items;
      if (!name || !first || (command === 'enterDown' && !domHelper.isEmptyNode(first))) return;
      evt.preventDefault();
      editor.execCommand(name);
    });
    // Of their own, so that each press can be undone.
    editor.commands.indentlist = {
      execCommand() {
        return indentSelection(this);
      },
    };
    editor.commands.outdentlist = {
      execCommand() {
        return outdentSelection(this);
      },
    };

    editor.on('BackspaceKeyup DeleteKeyup', () => {
      if (!editor.getKeyNav().isComposition()) mergeNeighbours(editor);
    });
  }
}

function createListCommand(tagName: ListTag, defaultStyle: string): EditorCommand {
  return {
    needFocus: 1,
    execCommand(_command, style) {
      const isInList = queryListState(this, tagName) === 1;
      if (isInList && !style) {
        outdentSelection(this);
        return;
      }
      const marker = String(style || defaultStyle);
      const lists = new Set(getSelectedListItems(this).map((item) => item.parentElement));
      if (lists.size > 0) changeLists(this, lists, tagName, marker);
      else makeLists(this, tagName, marker);
    },
    queryCommandState() {
      return queryListState(this, tagName);
    },
    queryCommandValue() {
      return queryListValue(this, tagName);
    },
  };
}

export function queryListState(editor: Editor, tagName: ListTag): 0 | 1 {
  return findList(editor, tagName) ? 1 : 0;
}

/** The marker style of the list with the caret. */
export function queryListValue(editor: Editor, tagName: ListTag): string | undefined {
  const list = findList(editor, tagName);
  return list && getMarker(list);
}

/** A list around a table with the caret doesn't count, and neither does one around another list. */
function findList(editor: Editor, tagName: ListTag): HTMLElement | undefined {
  const nearest = editor.selection
    .getStartElementPath()
    .find(({ tagName: name }) => /^(OL|UL|TABLE)$/.test(name));
  return domHelper.isTagNode(nearest, tagName) ? nearest : undefined;
}

/** Makes an item of each selected paragraph. */
function makeLists(editor: Editor, tagName: ListTag, style: string): void {
  changeSelectedBlocks(editor, (blocks) => {
    let list: HTMLElement | undefined;
    for (const block of blocks) {
      const isHolder = notExchange.includes(block.tagName);
      const place = isHolder ? wrapContent(block) : block;
      if (!list || list.nextElementSibling !== place) {
        list = createList(tagName, style, editor.getDoc());
        place.before(list);
      }
      const item = editor.getDoc().createElement('li');
      list.append(item);
      // A plain line needs no block of its own; a heading does.
      if (/^(DIV|P)$/.test(place.tagName)) {
        const { textAlign } = place.style;
        item.append(...place.childNodes);
        if (textAlign) item.style.textAlign = textAlign;
        place.remove();
      } else {
        item.append(place);
      }
    }
    if (list) adjustList(list, tagName, style, true);
  });
}

function wrapContent(holder: HTMLElement): HTMLElement {
  const block = holder.ownerDocument.createElement('div');
  block.append(...holder.childNodes);
  holder.append(block);
  return block;
}

function changeLists(
  editor: Editor,
  lists: ReadonlySet<HTMLElement | null>,
  tagName: ListTag,
  style: string,
): void {
  keepSelection(editor, () => {
    for (const list of lists) {
      if (!list) continue;
      const isSameKind = domHelper.isTagNode(list, tagName);
      const changed = isSameKind ? list : createList(tagName, style, editor.getDoc());
      changed.style.listStyleType = style;
      if (isSameKind) continue;
      changed.append(...list.childNodes);
      list.replaceWith(changed);
    }
  });
}

/** The selected items, in order; those of the selected cells, if there are any. */
export function getSelectedListItems(editor: Editor): HTMLElement[] {
  const cells = editor.selection.getSelectedRanges();
  const ranges = cells.length > 0 ? cells : [withoutNextLine(editor.selection.getRange())];
  const findItem = (node: Node) => {
    const nearest = findSelfOrParents(node, 'li, table', editor.getBody());
    return domHelper.isTagNode(nearest, 'li') ? nearest : null;
  };
  const items = new Set<HTMLElement | null>();
  for (const range of ranges) {
    items.add(findItem(range.startContainer));
    range.traversal((node) => {
      if (!node.firstChild && !domHelper.isWhitespace(node)) items.add(findItem(node));
    });
  }
  return [...items].filter((item) => item !== null && isList(item.parentElement)) as HTMLElement[];
}

/**
 * Moves the selected items one level in. With `needsStart`, a caret has to be at the start of its
 * line. Returns true if anything has moved.
 */
export function indentSelection(editor: Editor, needsStart = false): true | undefined {
  const items = getSelectedListItems(editor);
  const range = editor.selection.getRange();
  const isAllowed =
    items.length > 1 || !range.collapsed || !needsStart || domHelper.isStartInblock(range);
  if (items.length === 0 || !isAllowed) return undefined;
  keepSelection(editor, () => {
    for (const item of withoutNested(items)) indentItem(item, editor.getDoc());
  });
  return true;
}

/** The item goes into a list inside the item before it. */
function indentItem(item: HTMLElement, owner: Document): void {
  const list = item.parentElement;
  if (!list) return;
  const previous = item.previousElementSibling;
  const last = isList(previous) ? previous : previous?.lastElementChild;
  if (isList(last) && last.tagName === list.tagName) {
    last.append(item);
    return;
  }
  const nested = createNewList(list, owner);
  if (previous) previous.append(nested);
  else item.before(nested);
  nested.append(item);
}

/** Moves the selected items one level out. Returns true if there were any. */
export function outdentSelection(editor: Editor): true | undefined {
  const items = getSelectedListItems(editor);
  if (items.length === 0) return undefined;
  keepSelection(editor, () => {
    for (const item of withoutNested(items)) outdentItem(editor, item);
  });
  return true;
}

/** Items inside another selected one move with it. */
function withoutNested(items: readonly HTMLElement[]): HTMLElement[] {
  return items.filter((item) => !items.some((other) => other !== item && other.contains(item)));
}

function mergeNeighbours(editor: Editor): void {
  const { startContainer } = editor.selection.getRange();
  const list = domHelper.findParentByTagName(startContainer, ['ol', 'ul'], true);
  if (!list) return;
  keepSelection(editor, () => adjustList(list, list.tagName, getMarker(list), true));
}

function keepSelection(editor: Editor, change: () => void): void {
  const range = editor.selection.getRange().cloneRange();
  const bookmark = range.createBookmark();
  change();
  range.moveToBookmark(bookmark).select(true);
}

function addButtons(editor: Editor): void {
  const buttons = [
    {
      name: 'numlist',
      titleKey: 'editor.number.list.lib',
      cfg_component_type: ToolbarNumlistButton,
      hook: 'onChangeNumberList',
    },
    {
      name: 'bullist',
      titleKey: 'editor.bullist.lib',
      cfg_component_type: ToolbarBullistButton,
      hook: 'onChangeBullist',
    },
  ];
  for (const { name, titleKey, cfg_component_type, hook } of buttons) {
    editor.addButton({
      name,
      cfg_component_html: menuButton({ name, titleKey, iconCls: `e_i_${name}` }),
      cfg_component_type,
      cfg_component_args: {
        onClick: () => void editor.execCommand(name),
        onBeforeOpen: () => editor.queryCommandValue(name),
        [hook]: ({ value }: { value: string }) => void editor.execCommand(name, value),
        onNodeChange(this: ToolbarButton) {
          this.setActive(editor.queryCommandState(name) === 1);
        },
      },
    });
  }
}
