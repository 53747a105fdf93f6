import { BaseObject } from '../../class/BaseObject.ts';
import { getStyle, isElement } from '../../dom/domUtils.ts';
import { menuButton } from '../../templates/editorChrome.ts';
import * as domHelper from '../dom/domHelper.ts';
import { commandButton } from '../toolbar/commandButton.ts';
import type { ToolbarButton } from '../toolbar/ToolbarButtonMix.ts';
import { ToolbarIndentButton } from '../toolbar/ToolbarChoiceButtons.ts';
import type { Editor } from '../types.ts';
import { changeSelectedBlocks } from './selectedBlocks.ts';

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    /** A handler that stops the event takes the command over. */
    BeforeIncreaseIndent: undefined;
    BeforeDecreaseIndent: undefined;
    /** Whether anything has moved. */
    AfterDecreaseIndent: boolean;
  }
}

/** Pixels of each level. */
const STEP = 40;

const leadingBlanks = /^[ \u00a0\u200b]{1,4}/;

/** Moves paragraphs to the right and back. */
export class Indent extends BaseObject {
  static override className = 'Indent';

  initPlugin(editor: Editor): void {
    const queryCommandState = () => (editor.selection.hasSelectedRange() ? -1 : 0);
    editor.commands.increaseindent = {
      needFocus: 1,
      execCommand() {
        if (this.fire('BeforeIncreaseIndent').isImmediatePropagationStopped()) return;
        changeSelectedBlocks(this, (blocks) => {
          for (const block of blocks) {
            formatNodeStyle(block);
            block.style.marginLeft = `${getPixels(block, 'margin-left') + STEP}px`;
          }
        });
      },
      queryCommandState,
    };
    editor.commands.decreaseindent = {
      needFocus: 1,
      execCommand() {
        if (this.fire('BeforeDecreaseIndent').isImmediatePropagationStopped()) return;
        let hasMoved = false;
        changeSelectedBlocks(this, (blocks) => {
          hasMoved = decreaseIndent(blocks);
        });
        this.fire('AfterDecreaseIndent', hasMoved);
      },
      queryCommandState,
    };
    addButtons(editor);
  }
}

/** Each element moves once, although several blocks can lead to the same one. */
function decreaseIndent(blocks: HTMLElement[]): boolean {
  const processedNodeList = new Set<HTMLElement>();
  const decrease = (element: HTMLElement) => {
    if (processedNodeList.has(element)) return true;
    const hasMoved = decreaseIndentNode(element);
    if (hasMoved) processedNodeList.add(element);
    return hasMoved;
  };
  return blocks
    .map((block) => {
      const isOutside = (parent: HTMLElement) =>
        domHelper.isBody(parent) || /^[OU]L$/.test(parent.tagName);
      for (let parent = block; !isOutside(parent); parent = parent.parentElement ?? parent) {
        if (!domHelper.isBlockElm(parent)) continue;
        const first = findFirstElement(parent);
        if ((first && decrease(first)) || decrease(parent)) return true;
        if (!parent.parentElement) break;
      }
      return false;
    })
    .some(Boolean);
}

/** An element at the start can hold the indent, but not one behind a text. */
function findFirstElement(block: HTMLElement): HTMLElement | undefined {
  const first = [...block.childNodes].find(
    (node) => !domHelper.isBookmarkNode(node) && !domHelper.isWhitespace(node),
  );
  return first && isElement(first) ? first : undefined;
}

function decreaseIndentNode(element: HTMLElement): boolean {
  formatNodeStyle(element);
  const margin = getPixels(element, 'margin-left');
  if (margin > 0) {
    element.style.marginLeft = `${Math.max(0, margin - STEP)}px`;
    return true;
  }
  const first = [...element.childNodes].find(
    (node) => !domHelper.isBookmarkNode(node) && node.textContent !== '',
  );
  const blanks = domHelper.isText(first) ? leadingBlanks.exec(first.data)?.[0] : undefined;
  if (!blanks || !domHelper.isText(first)) return false;
  first.deleteData(0, blanks.length);
  return true;
}

/** Turns every kind of indent into a margin. */
function formatNodeStyle(element: HTMLElement): void {
  const isBlock = domHelper.isBlockElm(element);
  const indents = [
    getPixels(element, 'padding-left'),
    getPixels(element, 'margin-left'),
    isBlock ? getPixels(element, 'text-indent') : 0,
  ];
  const total = indents.reduce((sum, indent) => sum + indent, 0);
  element.style.paddingLeft = '0px';
  element.style.marginLeft = `${total}px`;
  element.style.textIndent = isBlock ? '0px' : '';
}

function getPixels(element: HTMLElement, property: string): number {
  return Number.parseInt(getStyle(element, property), 10) || 0;
}

function addButtons(editor: Editor): void {
  for (const name of ['increaseindent', 'decreaseindent']) {
    const direction = name.replace('indent', '');
    editor.addButton(
      commandButton(editor, {
        name,
        iconCls: `e_i_indent_${direction}`,
        titleKey: `editor.indent.${direction}`,
      }),
    );
  }
  editor.addButton({
    name: 'indent',
    cfg_component_html: menuButton({ name: 'indent', iconCls: 'e_i_indent_increase' }),
    cfg_component_type: ToolbarIndentButton,
    cfg_component_args: {
      onItemClick: ({ cmd }: { cmd: string }) => void editor.execCommand(cmd),
      onNodeChange(this: ToolbarButton) {
        this.setDisabled(editor.queryCommandState('increaseindent') === -1);
      },
    },
  });
}
