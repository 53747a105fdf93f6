import { BaseObject } from '../../class/BaseObject.ts';
import { findSelfOrParents } from '../../dom/domUtils.ts';
import { MouseUpNav } from '../../mouse/pressNavs.ts';
import * as domHelper from '../dom/domHelper.ts';
import { commandButton } from '../toolbar/commandButton.ts';
import type { Editor, EditorRange } from '../types.ts';

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    /** A handler can change the selection whose format is picked up. */
    BeforeExecFormatMatch: EditorRange;
  }
}

/** Picks up a format, and paints it on what the user clicks or selects next. */
export class FormatMatch extends BaseObject {
  static override className = 'FormatMatch';

  private inlineElements: HTMLElement[] = [];
  /** A selected picture, whose place in the text is picked up instead. */
  private closedNode: HTMLElement | null = null;
  private isLoaded = false;
  private mouseUpNavs: MouseUpNav[] = [];

  initPlugin(editor: Editor): void {
    this.mouseUpNavs = [editor.getDoc(), document].map((cfg_target) => {
      const nav = new MouseUpNav({ cfg_target, cfg_lock: 1 });
      nav.on('MouseUpCommand', (evt) => this.mouseUpHandler(editor, evt));
      return nav;
    });
    editor.commands.formatmatch = {
      needFocus: 1,
      ignoreContentChange: 1,
      notNeedUndo: 1,
      execCommand: () => this.pickUp(editor),
      queryCommandState: () => (this.isLoaded ? 1 : 0),
    };
    editor.commands.applyformat = {
      execCommand: (_command, target) => this.apply(editor, target as HTMLElement | undefined),
    };
    const button = commandButton(editor, {
      name: 'formatmatch',
      iconCls: 'e_i_formatmatch',
      titleKey: 'editor.format.painter',
    });
    editor.addButton(button);
  }

  override dispose(): void {
    for (const nav of this.mouseUpNavs) nav.dispose();
    this.clear();
    super.dispose();
  }

  private pickUp(editor: Editor): void {
    if (this.isLoaded) {
      this.clear();
      this.lock(true);
      return;
    }
    const { selection } = editor;
    this.closedNode = selection.getRange().getClosedNode();
    if (!domHelper.isTagNode(this.closedNode, 'img')) {
      editor.fire('BeforeExecFormatMatch', selection.getRange());
      const range = selection.getRange().cloneRange();
      if (!range.collapsed) range.adjustmentBoundary().shrinkBoundary(true);
      this.inlineElements = findInlineElements(range.collapse(true));
    }
    this.lock(false);
    this.isLoaded = true;
  }

  private lock(isLocked: boolean): void {
    for (const nav of this.mouseUpNavs) nav.setLock(isLocked);
  }

  private clear(): void {
    this.inlineElements = [];
    this.closedNode = null;
    this.isLoaded = false;
  }

  private mouseUpHandler(editor: Editor, evt: MouseEvent): void {
    const target = evt.target as HTMLElement;
    // The page hears of the text's own events, too.
    if (target.tagName === 'IFRAME') return;
    this.lock(true);
    if (findSelfOrParents(target, '.e_editor_toolbar')) return;
    const { selection } = editor;
    const isClick = selection.getRange().collapsed && selection.getSelectedRanges().length === 0;
    // A selection may end outside the text, but a click there means something else.
    if (isClick && target.ownerDocument !== editor.getDoc()) {
      this.clear();
      return;
    }
    const painted = isClick
      ? findClickedBlock(editor, target)
      : domHelper.isTagNode(target, 'img')
        ? target
        : undefined;
    editor.execCommand('applyformat', painted);
  }

  private apply(editor: Editor, target?: HTMLElement): void {
    const { closedNode, inlineElements } = this;
    const { selection } = editor;
    const range = selection.getRange().cloneRange();
    const element = target ?? range.getClosedNode();
    const isImage = domHelper.isTagNode(element, 'img');
    if (closedNode) {
      if (element && isImage) {
        element.style.float = closedNode.style.float || 'none';
        element.style.display = closedNode.style.display || 'inline';
      }
    } else if (target && !isImage) {
      const whole = range.selectNodeContents(target);
      paint(editor, whole, inlineElements);
    } else if (selection.getSelectedRanges().length > 0) {
      for (const cell of selection.getSelectedRanges()) paint(editor, cell, inlineElements);
    } else {
      paintSelection(editor, range, inlineElements);
    }
    this.clear();
  }
}

/** The elements that give the text its look, the outermost first. Links are never painted. */
function findInlineElements({ startContainer }: EditorRange): HTMLElement[] {
  const elements: HTMLElement[] = [];
  let element = domHelper.findParent(startContainer, null, true);
  for (; element && !domHelper.isBlockElm(element); element = element.parentElement) {
    elements.unshift(element);
  }
  const link = elements.findLastIndex((inline) => inline.tagName === 'A');
  if (link >= 0) elements.splice(link, 1);
  return elements;
}

/** Below the text, a click hits the body: it means the paragraph with the caret. */
function findClickedBlock(editor: Editor, target: HTMLElement): HTMLElement | undefined {
  const isOutside = !editor.getBody().contains(target) || domHelper.isBody(target);
  const node = isOutside ? editor.selection.getStart() : target;
  const block = domHelper.findParent(node, domHelper.isBlockElm, true);
  return block && !domHelper.isBody(block) ? block : undefined;
}

function paintSelection(
  editor: Editor,
  range: EditorRange,
  inlineElements: readonly HTMLElement[],
): void {
  const { collapsed } = range;
  const marker = editor.getDoc().createTextNode(domHelper.MARK_TEXT);
  if (collapsed) range.insertNode(marker).selectNode(marker);
  paint(editor, range, inlineElements);
  if (collapsed) range.setStartBefore(marker).collapse(true);
  range.select();
  if (collapsed) marker.remove();
}

function paint(editor: Editor, range: EditorRange, inlineElements: readonly HTMLElement[]): void {
  editor.execCommand('removeformat', range);
  for (const { tagName, attributes } of inlineElements.toReversed()) {
    const look = [...attributes].filter(({ name }) => /^(style|color|face|size)$/.test(name));
    const values = Object.fromEntries(look.map(({ name, value }) => [name, value]));
    if (tagName === 'SPAN' && look.length === 0) continue;
    range.applyInlineStyle(tagName.toLowerCase(), values);
  }
}
