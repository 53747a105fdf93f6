import { BaseObject } from '../../class/BaseObject.ts';
import type { KeyCommand } from '../../keys/KeyNav.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { Editor, EditorPlugin, EditorRange } from '../types.ts';

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    /** Backspace or Delete was released. Stop the event to leave the text as the key left it. */
    BackspaceKeyup: KeyboardEvent;
    DeleteKeyup: KeyboardEvent;
    /** The last character is gone. */
    ClearContent: undefined;
  }
}

const keyDownCommands = {
  Down: 'downDown',
  Up: 'upDown',
  Esc: 'escDown',
  Enter: 'enterDown',
  Tab: 'tabDown',
  'Shift+Tab': 'shiftTabDown',
};

const headings = ['h1', 'h2', 'h3', 'h4', 'h5', 'h6'];

/** Tidies up after Backspace and Delete, and names the keys that other plug-ins act on. */
export class KeyStrokes extends BaseObject implements EditorPlugin {
  static override className = 'KeyStrokes';

  initPlugin(editor: Editor): void {
    let wasCollapsed = true;
    let lastKey = '';
    // After the commands of the same key.
    editor.on('keydown', ({ key }) => {
      if (key !== 'Shift') lastKey = key;
      wasCollapsed = editor.selection.getNative()?.isCollapsed ?? true;
    });
    const keyNav = editor.getKeyNav();
    keyNav.addShortcut('backspace', 'backspaceUp', 'keyup');
    keyNav.addShortcut('delete', 'deleteUp', 'keyup');
    for (const [key, command] of Object.entries(keyDownCommands)) keyNav.addShortcut(key, command);
    const downCommands = new Set(Object.values(keyDownCommands));
    keyNav.on('KeyCommand', ({ command, evt }: KeyCommand, event) => {
      // An input method takes these keys to choose from what it suggests.
      // After Escape, Tab leaves the text.
      const isForOthers = evt.isComposing || (evt.key === 'Tab' && lastKey === 'Escape');
      if (isForOthers && downCommands.has(command)) event.stopImmediatePropagation();
      if (command !== 'backspaceUp' && command !== 'deleteUp') return;
      const name = command === 'backspaceUp' ? 'BackspaceKeyup' : 'DeleteKeyup';
      if (editor.fire(name, evt).isImmediatePropagationStopped()) evt.preventDefault();
      else tidyUp(editor, wasCollapsed);
    });
  }
}

function tidyUp(editor: Editor, wasCollapsed: boolean): void {
  const range = editor.selection.getRange();
  if (range.collapsed) {
    if (removeEmptyHeading(range)) return;
    const { childNodes } = editor.getBody();
    const [first] = childNodes;
    if (!first || (childNodes.length === 1 && domHelper.isEmptyNode(first))) {
      // An empty line keeps its font.
      const block = isEmptyLine(first) ? first : editor.renderEmptyBlock();
      editor.selection.createRange().selectNodeContents(block).setCursor(false, true);
      editor.fire('ClearContent');
    }
  }
  const { startContainer } = editor.selection.getRange();
  const isCaretLost = domHelper.isText(startContainer) || domHelper.isEmptyBlock(startContainer);
  if (!wasCollapsed && isCaretLost) editor.selection.getRange().select(true);
}

/** A heading can't be deleted by itself: the next line would get its look. */
function removeEmptyHeading(range: EditorRange): boolean {
  const heading = domHelper.findParentByTagName(range.startContainer, headings, true);
  if (!heading || !domHelper.isEmptyBlock(heading)) return false;
  const { previousElementSibling: previous, nextElementSibling: next } = heading;
  const canEnter = (sibling: Element | null): sibling is Element =>
    !!sibling && !domHelper.isTagNode(sibling, 'table');
  if (canEnter(previous)) {
    heading.remove();
    range.selectNodeContents(previous).setCursor(true, true);
  } else if (canEnter(next)) {
    heading.remove();
    range.selectNodeContents(next).setCursor(false, true);
  } else {
    return false;
  }
  return true;
}

function isEmptyLine(node: Node | undefined): node is HTMLElement {
  return !!node && domHelper.isTagNode(node, 'div') && domHelper.isBr(node.lastChild);
}
