/*
 * Works out which range an editor's commands apply to. `getRange` takes the cached range if there
 * is one, then the browser's selection, then the last range used, and at last a default place at
 * the start of the text. `getStart`, `getEnd` and the path of elements build on it. After `cache`,
 * `getRange` keeps its answer, so `clear` has to run before a changed selection shows. Selected
 * cells are tracked apart, by a flag and a class name.
 */
import { isElement } from '../../dom/domUtils.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { EditorSelection as Contract, EditorRange } from '../types.ts';
import { getChildAt, getChildBefore, isText } from './boundary.ts';
import { KitRange } from './KitRange.ts';

export interface EditorSelectionConfig {
  cfg_document: Document;
  /** The editable element, for an editor in the page itself. In a frame, it is the frame's body. */
  cfg_body?: HTMLElement;
}

/** The caret and the selection of an editor. Remembers the last range while the focus is elsewhere. */
export class EditorSelection implements Contract {
  readonly document: Document;
  readonly body: HTMLElement;
  readonly iframeSelection: boolean;
  _bakRange: EditorRange | null = null;
  private _cachedRange: EditorRange | null = null;
  private _cachedStartElement: HTMLElement | null = null;
  private _cachedStartElementPath: HTMLElement[] | null = null;
  private hasCellSelection = false;

  constructor({ cfg_document, cfg_body }: EditorSelectionConfig) {
    this.document = cfg_document;
    this.iframeSelection = cfg_document !== document;
    this.body = this.iframeSelection ? cfg_document.body : (cfg_body ?? cfg_document.body);
  }

  createRange(): KitRange {
    return new KitRange({ cfg_document: this.document, cfg_body: this.body });
  }

  getRange(): EditorRange {
    // Callers get the remembered range itself, not a copy, so moving it moves what a later call
    // may fall back on.
    this._bakRange = this._cachedRange ?? this.readNativeRange() ?? this.getLastRange();
    this._bakRange ??= this.createDefaultRange();
    return this._bakRange;
  }

  /** The last range that was in use, unless its nodes are gone. */
  getLastRange(): EditorRange | null {
    const { _bakRange, body } = this;
    const isThere =
      _bakRange && body.contains(_bakRange.startContainer) && body.contains(_bakRange.endContainer);
    return isThere ? _bakRange : null;
  }

  /**
   * Until something is selected again, `getRange` then gives the default place, unless a range is
   * cached.
   */
  reset(): void {
    this.getNative()?.removeAllRanges();
    this._bakRange = null;
  }

  /**
   * The range is shrunk first, so for a selected paragraph that holds only a `b`, the result is
   * the `b`. Behind the last child, that child is taken; a text stands for its parent element.
   */
  getStart(): HTMLElement | null {
    if (this._cachedStartElement) return this._cachedStartElement;
    const { startContainer, startOffset } = this.getRange().shrinkBoundary();
    const child = getChildAt({ container: startContainer, offset: startOffset });
    return toElement(child ?? startContainer.lastChild ?? startContainer);
  }

  /**
   * Mirrors `getStart`: looks at the child before the end, and in front of all children takes the
   * first.
   */
  getEnd(): HTMLElement | null {
    const { endContainer, endOffset } = this.getRange().shrinkBoundary();
    const child = getChildBefore({ container: endContainer, offset: endOffset });
    return toElement(child ?? endContainer.firstChild ?? endContainer);
  }

  getStartElementPath(): HTMLElement[] {
    return this._cachedStartElementPath ?? domHelper.findParents(this.getStart(), true, null, true);
  }

  getText(): string {
    // `isFocus` makes sure there is a range; without one, `getRangeAt` would throw.
    const native = this.isFocus() ? this.getNative() : null;
    return native?.getRangeAt(0).toString() ?? '';
  }

  isFocus(): boolean {
    const native = this.getNative();
    return !!native && native.rangeCount > 0 && this.isInBody(native);
  }

  getNative(): Selection | null {
    // A frame that has left the page has no window.
    return this.document.defaultView?.getSelection() ?? null;
  }

  cache(): void {
    // The getters below would hand back old entries, so these go first; then comes the range, on
    // which the other two rely.
    this.clear();
    this._cachedRange = this.getRange();
    this._cachedStartElement = this.getStart();
    this._cachedStartElementPath = this.getStartElementPath();
  }

  clear(): void {
    this._cachedRange = null;
    this._cachedStartElement = null;
    this._cachedStartElementPath = null;
  }

  setSelectedRange(isSelected: boolean): void {
    this.hasCellSelection = isSelected;
  }

  hasSelectedRange(): boolean {
    return this.hasCellSelection;
  }

  getSelectedRanges(): EditorRange[] {
    if (!this.hasCellSelection) return [];
    return this.buildRangeList([
      ...this.body.querySelectorAll(`.${domHelper.EDITOR_ITEM_SELECT_CLASS}`),
    ]);
  }

  buildRangeList(elements: Element | readonly Element[]): EditorRange[] {
    return [elements].flat().map((element) => {
      const range = this.createRange().selectNode(element);
      range.isItemRange = true;
      return range;
    });
  }

  private readNativeRange(): EditorRange | null {
    const native = this.getNative();
    if (!native || native.rangeCount === 0 || !this.isInBody(native)) return null;
    const first = native.getRangeAt(0);
    const last = native.getRangeAt(native.rangeCount - 1);
    // Several native ranges become one, from the start of the first to the end of the last.
    const range = this.createRange()
      .setEnd(last.endContainer, last.endOffset)
      .setStart(first.startContainer, first.startOffset);
    // A caret at offset 0 of the body stands outside the first block, so it moves to the default
    // place.
    const isBeforeFirstBlock =
      range.collapsed && range.startContainer === this.body && range.startOffset === 0;
    return isBeforeFirstBlock ? this.createDefaultRange() : range;
  }

  private isInBody(native: Selection): boolean {
    const { startContainer } = native.getRangeAt(0);
    // A click beside the text can select the document itself.
    return this.body.contains(startContainer);
  }

  /** Where a reader would start to write. */
  private createDefaultRange(): EditorRange {
    const range = this.createRange();
    // The caret goes into a text or a block, but in front of an image or a rule, which can't hold
    // it. In an empty body it stays at offset 0.
    const first = domHelper.findFirstDeepChild(this.body);
    if (first && (isText(first) || isTextLike(first))) range.setStartAtFirst(first);
    else if (first) range.setStartBefore(first);
    return range.collapse(true);
  }
}

function isTextLike(node: Node): boolean {
  return domHelper.isBlockElm(node) && !domHelper.isTagNode(node, 'hr');
}

function toElement(node: Node): HTMLElement | null {
  return isElement(node) ? node : node.parentElement;
}
