import type { BaseObject } from '../class/BaseObject.ts';
import type { ChildrenMembers } from '../component/Children.ts';
import type { Component } from '../component/Component.ts';
import type { Deferred } from '../deferred/Deferred.ts';
import type { EventTargetMembers } from '../events/eventTarget.ts';
import type { KeyNav } from '../keys/KeyNav.ts';

/**
 * An entry of the editor's command table. Its functions get the command's name in lower case first,
 * then the caller's arguments.
 */
export interface EditorCommand {
  /** May return a deferred, which the caller's deferred then follows. */
  execCommand(this: Editor, name: string, ...args: unknown[]): unknown;
  /** -1: not available, 0: available, 1: active. Without it, 0. */
  queryCommandState?(this: Editor, name: string, ...args: unknown[]): unknown;
  queryCommandValue?(this: Editor, name: string, ...args: unknown[]): unknown;
  /** Gives the caret back to the text before the command runs. */
  needFocus?: boolean | 0 | 1;
  /** The command changes no content: it fires no `ChangeContent`. */
  ignoreContentChange?: boolean | 0 | 1;
  /** No `ChangeNode` after the command. */
  ignoreNodeChange?: boolean | 0 | 1;
  /** The command makes no undo level. */
  notNeedUndo?: boolean | 0 | 1;
}

/** Commands that only move or mark the selection carry these. */
export const selectionCommandFlags = {
  notNeedUndo: 1,
  ignoreNodeChange: 1,
  ignoreContentChange: 1,
} as const satisfies Partial<EditorCommand>;

/** One capability of the editor. Plug-ins are `BaseObject`s, made without arguments. */
export interface EditorPlugin extends Pick<BaseObject, 'objectDisposed' | 'dispose'> {
  /** Runs before any plug-in is initialised: listeners bound here miss no event. */
  preparePlugin?(editor: Editor): void;
  /** Runs when frame and body exist. The next plug-in waits for a returned deferred. */
  initPlugin?(editor: Editor): unknown;
}

export type EditorPluginClass = new () => EditorPlugin;

/** What `getContent` and `setContent` hand to listeners, which may replace `content`. */
export interface EditorContent {
  content: string | null | undefined;
  /** False when the caller wants the editing state, as undo levels do. */
  outputCleanup?: false;
}

/**
 * Settings from the host, which the editor has as members of its own. Each plug-in adds those that
 * it reads:
 *
 *     declare module '../types.ts' {
 *       interface EditorConfig {
 *         cfg_placeholder?: string;
 *       }
 *     }
 */
export interface EditorConfig {
  cfg_plugins?: readonly (EditorPluginClass | null | undefined)[];
  /** Makes the element for an empty line. */
  cfg_block_render?: ((this: Editor) => HTMLElement) | null;
  /** Without a toolbar class, the editor has no toolbar. */
  cfg_toolbar_manager_type?: (new (config: EditorToolbarConfig) => EditorToolbar) | null;
  /** The names of the toolbar's buttons and groups. */
  cfg_toolbar?: string;
  /** The accessible name of the frame with the text. */
  cfg_frame_title?: string;
  /** Style rules for the text while it is edited. */
  cfg_frame_style?: string;
  /** Takes the place of the standard sanitiser, for hosts that keep more of a mail's look. */
  cfg_sanitize_func?: ((html: string) => DocumentFragment) | null;
  cfg_always_paste_plain?: boolean;
  cfg_default_line_height?: string;
}

/** Members that plug-ins add to the editor. Each is declared where the plug-in is, like settings. */
// biome-ignore lint/suspicious/noEmptyInterface: other files add its members.
export interface EditorExtensions {}

/** A toolbar entry. */
export interface ToolbarButtonConfig {
  name: string;
  /** Markup, or the function that makes it for each collapse group. */
  cfg_component_html?: string | ((values: never) => string);
  cfg_component_type?: new (config: never) => Component;
  cfg_component_args?: object;
  cfg_button_type?: string;
  buttonType?: string;
}

export interface EditorToolbarConfig {
  /** The element that the toolbar fills. */
  cfg_dom_node: HTMLElement;
  cfg_get_editor: () => Editor;
  /** All buttons that plug-ins have registered. */
  cfg_buttons: readonly ToolbarButtonConfig[];
  /** Names the buttons to show, in order. */
  cfg_toolbar: string;
}

/** The owner of the buttons. It follows `ChangeNode` of its editor by itself. */
export interface EditorToolbar extends Component {
  /** Folds the buttons that don't fit the toolbar's width. */
  collectButtons(): void;
  setEditable(isEditable: unknown): void;
  /** The component of a button. */
  getItem(name: string): Component | undefined;
}

/** The editor, as plug-ins, commands and the host see it. */
export interface Editor
  extends EventTargetMembers,
    ChildrenMembers,
    EditorConfig,
    EditorExtensions {
  readonly el: HTMLElement;
  readonly objectDisposed: boolean;
  /** By lower-case name. */
  readonly commands: Record<string, EditorCommand>;
  readonly selection: EditorSelection;

  waitForEditorReady(): Deferred<unknown>;
  hasCommand(name: string): boolean;
  /**
   * Runs a command, whatever the case of its name. Everything happens before this returns, unless
   * the command waits for the focus or for something else.
   */
  execCommand<Result = unknown>(name: string, ...args: unknown[]): Deferred<Result>;
  queryCommandState(name: string, ...args: unknown[]): unknown;
  queryCommandValue(name: string, ...args: unknown[]): unknown;

  getIframe(): HTMLIFrameElement;
  getDoc(): Document;
  getWin(): Window & typeof globalThis;
  /** The editable root. */
  getBody(): HTMLElement;
  /** In the host's page: holds the floating parts over the text. */
  getEditorContainer(): HTMLElement;
  getBodyHolder(): HTMLElement;
  /** An invisible frame, as wide as the editor, to lay out content before it is inserted. */
  getHelpIframe(): HTMLIFrameElement;
  getToolbar(): EditorToolbar | null;
  getKeyNav(): KeyNav;
  addButton(button: ToolbarButtonConfig): void;
  getButtons(): readonly ToolbarButtonConfig[];
  collectButtons(): void;

  /** Fires `ChangeNode` after the delay (50 ms by default), once for a burst of calls. */
  nodeChanged(delayMs?: number, event?: Event): void;
  /** Gives the caret back to the text. */
  restoreBakRange(): Deferred<unknown>;
  focus(toStart?: boolean): void;
  isFocus(): boolean;
  setContentEditable(isEditable: unknown): Deferred<unknown>;
  isContentEditable(): boolean;

  /** The body's HTML. `outputCleanup: false` returns the editing state. */
  getContent(options?: { outputCleanup?: boolean }): string;
  /** Replaces the body. Pass `isSanitized` only for what `getContent` has returned. */
  setContent(
    content?: string | null,
    ignoreEvent?: boolean | 0 | 1,
    isSanitized?: boolean | 0 | 1,
  ): void;
  /**
   * Parses HTML that comes from outside, without what could run code or act on the page. The nodes
   * load nothing before they are inserted.
   */
  sanitize(html: string): DocumentFragment;
  /** A new element for an empty line. */
  getEmptyBlock(): HTMLElement;
  /** Replaces the body with one empty block, and returns the block. */
  renderEmptyBlock(): HTMLElement;
  /** Replaces an element's content with that of an empty line. */
  fillNode(element: Node): void;
  /** Whether there is no text. Pictures and tables don't count. */
  isTextEmpty(): boolean;
  /** True when the body has a picture, a table or other content that isn't text. */
  hasNoContentNode(): boolean;
  isAlwaysPastePlain(): boolean;
  getDefaultLineHeight(): string;
}

/** The caret and the selection of an editor. */
export interface EditorSelection {
  readonly document: Document;
  readonly body: HTMLElement;
  /** Never empty: without a native selection, the last range or the default one. */
  getRange(): EditorRange;
  /** The last range that was in use, unless its nodes are gone. */
  getLastRange(): EditorRange | null;
  /** Removes the selection and forgets the last range. */
  reset(): void;
  /** The element where the range starts. */
  getStart(): HTMLElement | null;
  getEnd(): HTMLElement | null;
  /** The start element and its ancestors, the start element first. */
  getStartElementPath(): HTMLElement[];
  getText(): string;
  isFocus(): boolean;
  getNative(): Selection | null;
  /** Between `cache` and `clear`, the range and its start are computed once. */
  cache(): void;
  clear(): void;
  /** Marks whether table cells are selected. */
  setSelectedRange(isSelected: boolean): void;
  hasSelectedRange(): boolean;
  /** One range for each selected table cell. */
  getSelectedRanges(): EditorRange[];
  /** One item range for each element, in the same order. */
  buildRangeList(elements: Element | readonly Element[]): EditorRange[];
  /** A new range, collapsed at the start of the body. */
  createRange(): EditorRange;
}

/** Two hidden elements in the text, or their ids. */
export type RangeBookmark =
  | { id: true; start: string; end: string | null }
  | { id?: false; start: HTMLElement; end: HTMLElement | null };

/** Finds a place again in a body that was rebuilt from the same HTML. */
export interface RangeAddress {
  /** Child indexes from the body down, then the offset. */
  startAddress: number[];
  endAddress?: number[];
}

/** A range in the editor's text. What moves it returns it, so that calls chain. */
export interface EditorRange {
  readonly document: Document;
  readonly body: HTMLElement;
  readonly startContainer: Node;
  readonly startOffset: number;
  readonly endContainer: Node;
  readonly endOffset: number;
  readonly collapsed: boolean;
  /** Set on the range that stands for one selected table cell. */
  isItemRange?: boolean;

  setStart(node: Node, offset: number): this;
  setEnd(node: Node, offset: number): this;
  setStartBefore(node: Node): this;
  setStartAfter(node: Node): this;
  setEndBefore(node: Node): this;
  setEndAfter(node: Node): this;
  /** The first or last position inside a node. */
  setStartAtFirst(node: Node): this;
  setStartAtLast(node: Node): this;
  setEndAtFirst(node: Node): this;
  setEndAtLast(node: Node): this;
  selectNode(node: Node): this;
  selectNodeContents(node: Node): this;
  collapse(toStart?: boolean | 0 | 1): this;
  cloneRange(): EditorRange;
  toNative(): Range;

  insertNode(node: Node): this;
  deleteContents(): this;
  extractContents(): DocumentFragment;
  cloneContents(): DocumentFragment;

  /**
   * Makes this the selection of the editing window. With `noFill`, no filler character is put at a
   * caret that would have no place of its own.
   */
  select(noFill?: boolean | 0 | 1): this;
  /** Collapses to the start, or to the end, and selects. */
  setCursor(toEnd?: boolean | 0 | 1, noFill?: boolean | 0 | 1): this;

  /** Moves the boundaries inward onto what they enclose. */
  shrinkBoundary(ignoreEnd?: boolean | 0 | 1): this;
  /** Moves boundaries at the edge of a text to the element around it. */
  txtToElmBoundary(): this;
  /** Moves boundaries out of elements at whose edge they stand. The content stays the same. */
  adjustmentBoundary(): this;
  /** Moves the boundaries outward, with `toBlock` until they enclose whole blocks. */
  enlarge(toBlock?: boolean | 0 | 1): this;

  /** With `serialize`, the bookmark survives a rebuilt document. */
  createBookmark(serialize?: boolean | 0 | 1): RangeBookmark;
  /** Also removes the bookmark's elements. */
  moveToBookmark(bookmark: RangeBookmark): this;
  /** `ignoreFill` counts as if filler characters had been removed. */
  createAddress(ignoreEnd?: boolean | 0 | 1, ignoreFill?: boolean | 0 | 1): RangeAddress;
  moveToAddress(address: RangeAddress, ignoreEnd?: boolean | 0 | 1): this;

  /** The one element that the range covers exactly, such as a selected picture. */
  getClosedNode(): HTMLElement | null;
  /** Calls `visit` for each node inside the range that passes, in document order. */
  traversal(visit: (node: Node) => void, test?: (node: Node) => boolean): this;
  /** Wraps the content in elements of this tag. */
  applyInlineStyle(tagName: string, attributes?: Record<string, string>): this;
  /** Unwraps the elements of these tags that the range touches. */
  removeInlineStyle(tagNames: string | readonly string[]): this;
  /** Where the range is in the editing window. */
  getOffset(): { left: number; top: number };
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    /** The command's name. */
    BeforeExecCommand: string;
    AfterExecCommand: string;
    /** A change by the user, and nothing after `setContent`. Only a command has a name. */
    ChangeContent: { cmdName?: string } | undefined;
    ChangeNode: Event | undefined;
    BeforeGetContent: undefined;
    AfterGetContent: EditorContent;
    BeforeSetContent: EditorContent;
    AfterSetContent: undefined;
    ChangeContentEditable: boolean;
    AppendEditorWorkingDeferred: Deferred<unknown>;
  }
}
