/*
 * Puts an editable body into a frame and connects it with plug-ins, commands, selection and
 * toolbar. `initialize` builds the parts, then `afterInitialize` prepares the plug-ins,
 * initialises them in turn, builds the toolbar and resolves `ready`. A command goes from
 * `execCommand`, after a wait for the focus if it needs one, through `runCommand` to its function
 * in `commands`, and events then tell listeners about the change. HTML enters through `setContent`
 * and leaves through `getContent`, and listeners can change it on both ways.
 */
import { editorProfile, sanitizeHtmlToFragment } from 'corvane-html-sanitizer';
import { recheckSpelling } from 'corvane-utils/dom';
import { createClass } from '../../class/createClass.ts';
import { extend } from '../../class/extend.ts';
import { createMixin } from '../../class/Mixin.ts';
import { Component, type ComponentConfig } from '../../component/Component.ts';
import { createFrame } from '../../component/createFrame.ts';
import { Deferred } from '../../deferred/Deferred.ts';
import { isElement, setHtml, show } from '../../dom/domUtils.ts';
import { KeyNav } from '../../keys/KeyNav.ts';
import { BehaviorCollector } from '../../log/BehaviorCollector.ts';
import * as domHelper from '../dom/domHelper.ts';
import { ToolbarDefaultButtonMix } from '../toolbar/ToolbarDefaultButtonMix.ts';
import type {
  Editor,
  EditorCommand,
  EditorConfig,
  EditorContent,
  EditorExtensions,
  EditorPlugin,
  EditorToolbar,
  ToolbarButtonConfig,
} from '../types.ts';
import { dtd } from './dtd.ts';
import { EditorSelection } from './EditorSelection.ts';
import { removeEditingMarks } from './editingMarks.ts';
import { buildEditorFrame, type EditorFrame } from './editorFrame.ts';

export interface RavelinEditorConfig extends ComponentConfig, EditorConfig {}

type CommandFunction = 'execCommand' | 'queryCommandState' | 'queryCommandValue';

/** Members that come from the configuration and from plug-ins. */
const pluginMembers = createMixin({
  mixinName: 'PluginMembers',
  members: {} as EditorConfig & EditorExtensions,
});

const nodeChangeDelayMs = 50;

/** In characters. */
const longTextLength = 50_000;

/** Matches what can have the text of the next paragraphs beside it. */
const floatSelector = '[style*="float" i], :is(img, table):is([align="left" i], [align="right" i])';

/**
 * Edits an HTML body in a frame. It knows no formatting: plug-ins fill its table of commands, and
 * buttons and keys run these.
 */
export class RavelinEditor
  extends createClass({ Extends: Component, Implements: [pluginMembers, ToolbarDefaultButtonMix] })
  implements Editor
{
  static override className = 'RavelinEditor';

  /**
   * Keys have to be in lower case, because `execCommand` and the queries lower the name before
   * they look it up. `hasCommand` takes the name as it is.
   */
  declare commands: Record<string, EditorCommand>;
  declare selection: EditorSelection;
  /**
   * `declare` creates no field at run time. A plain one would be set to undefined when `super()`
   * returns, over a value that `initialize` may have stored by then.
   */
  declare private frame: EditorFrame;
  declare private helpIframe: HTMLIFrameElement | null;
  declare private plugins: EditorPlugin[];
  declare private buttons: ToolbarButtonConfig[];
  declare private toolbar: EditorToolbar | null;
  declare private keyNav: KeyNav;
  declare private ready: Deferred<unknown>;
  declare private focusDeferred: Deferred<unknown> | null;
  declare private nodeChangeTimer: ReturnType<typeof setTimeout> | undefined;
  declare private isRunningCommand: boolean;
  declare private isEditable: boolean;

  constructor(config: RavelinEditorConfig) {
    super(extend(config, { cfg_toolbar: '', cfg_frame_title: '' }));
  }

  override initialize(config: RavelinEditorConfig): void {
    super.initialize(config);
    // Without a prototype, names such as `constructor` don't pass for commands.
    this.commands = Object.create(null);
    // The frame comes first, since the event target, the selection and the key handling need its
    // body or document.
    this.frame = buildEditorFrame(this.el, this.cfg_frame_title ?? '', this.cfg_frame_style);
    this.cfg_get_event_target = () => this.frame.body;
    this.selection = new EditorSelection({ cfg_document: this.frame.doc });
    this.keyNav = new KeyNav({ cfg_target: this.frame.body });
    this.helpIframe = null;
    this.buttons = [];
    this.toolbar = null;
    this.ready = new Deferred<unknown>({ cfg_disable_cancel: true });
    this.focusDeferred = null;
    this.nodeChangeTimer = undefined;
    this.isRunningCommand = false;
    this.isEditable = true;
    this.collectPlugins();
  }

  override afterInitialize(): void {
    super.afterInitialize();
    this.renderEmptyBlock();
    // A frame that gets the focus back from a menu has a caret, but nothing in it takes the keys.
    this.getWin().addEventListener('focus', () => {
      const body = this.getBody();
      if (this.getDoc().activeElement === body) body.focus({ preventScroll: true });
    });
    this.on('focus', this.focusBlurHandler);
    this.on('blur', this.focusBlurHandler);
    this.on('keyup mouseup', (event) => this.nodeChanged(0, event));
    // Every plug-in is prepared before the first one is initialised, so `initPlugin` can count on
    // what the others did here.
    for (const plugin of this.plugins) plugin.preparePlugin?.(this);
    this.initPlugins().then(
      () => {
        // The toolbar waits for the plug-ins, whose `initPlugin` can still add buttons. An editor
        // disposed in the meantime gets none, but `ready` resolves all the same, so callbacks have
        // to check `objectDisposed` themselves.
        if (!this.objectDisposed) this.buildToolbar();
        this.ready.resolve(undefined);
      },
      (error) => void this.ready.reject(error),
    );
  }

  // Parts

  waitForEditorReady(): Deferred<unknown> {
    return this.ready;
  }

  getIframe(): HTMLIFrameElement {
    return this.frame.iframe;
  }

  getDoc(): Document {
    return this.frame.doc;
  }

  getWin(): Window & typeof globalThis {
    const { defaultView } = this.frame.doc;
    if (!defaultView) throw new Error("The editor's frame has left the page.");
    return defaultView;
  }

  getBody(): HTMLElement {
    return this.frame.body;
  }

  getEditorContainer(): HTMLElement {
    return this.frame.container;
  }

  getBodyHolder(): HTMLElement {
    return this.frame.bodyHolder;
  }

  getKeyNav(): KeyNav {
    return this.keyNav;
  }

  getHelpIframe(): HTMLIFrameElement {
    if (!this.helpIframe) {
      this.helpIframe = createFrame({ iframeCls: 'e_editor_help_iframe' });
      this.helpIframe.tabIndex = -1;
      this.helpIframe.ariaHidden = 'true';
      this.frame.container.append(this.helpIframe);
    }
    return this.helpIframe;
  }

  getToolbar(): EditorToolbar | null {
    return this.toolbar;
  }

  addButton(button: ToolbarButtonConfig): void {
    this.buttons.push(button);
  }

  getButtons(): readonly ToolbarButtonConfig[] {
    return this.buttons;
  }

  collectButtons(): void {
    this.toolbar?.collectButtons();
  }

  // Commands

  hasCommand(name: string): boolean {
    return name in this.commands;
  }

  /**
   * Rejects without any event if the command is unknown or editing is off. Otherwise the Deferred
   * gives what the command returned, or fails with what it threw.
   */
  execCommand<Result = unknown>(name: string, ...args: unknown[]): Deferred<Result> {
    const command = this.commands[name.toLowerCase()];
    if (!command?.execCommand || !this.isEditable) return Deferred.createRejectedDeferred();
    const run = () => this.runCommand(command, [name, ...args]) as Deferred<Result>;
    return command.needFocus ? this.restoreBakRange().then(run) : run();
  }

  queryCommandState(...args: [name: string, ...args: unknown[]]): unknown {
    return this._callCmdFn('queryCommandState', args);
  }

  queryCommandValue(...args: [name: string, ...args: unknown[]]): unknown {
    return this._callCmdFn('queryCommandValue', args);
  }

  /**
   * Calls the function with the editor as `this` and the name in lower case. Where a command lacks
   * the function, a state is 0 and anything else is undefined.
   */
  _callCmdFn(functionName: CommandFunction, [name, ...args]: [string, ...unknown[]]): unknown {
    const cmdName = name.toLowerCase();
    const command = this.commands[cmdName];
    if (command?.[functionName]) return command[functionName].call(this, cmdName, ...args);
    return functionName === 'queryCommandState' ? 0 : undefined;
  }

  /**
   * Calls in quick succession end in one `ChangeNode`, with the event of the last call. A delay of
   * 0 means the default of 50 ms.
   */
  nodeChanged(delayMs?: number, event?: Event): void {
    if (!this.isEditable) return;
    clearTimeout(this.nodeChangeTimer);
    this.nodeChangeTimer = setTimeout(() => {
      if (this.objectDisposed || !this.selection.getNative()) return;
      // Listeners share one range while the cache is filled. It is emptied even when a listener
      // throws, or later calls could get an outdated range.
      this.selection.cache();
      try {
        if (this.selection.getStart()) this.fire('ChangeNode', event);
      } finally {
        this.selection.clear();
      }
    }, delayMs || nodeChangeDelayMs);
  }

  // Focus

  focus(toStart?: boolean): void {
    // Has to be read before the focus moves, as focusing the body can itself put a caret there.
    const hasSelection = this.selection.isFocus();
    // What is hidden takes no focus, but the text of a hidden frame would.
    const isShown = this.getIframe().checkVisibility({ visibilityProperty: true });
    if (isShown) this.getBody().focus({ preventScroll: hasSelection });
    if (toStart || !hasSelection) this.selection.getRange().select(true);
  }

  isFocus(): boolean {
    return this.selection.isFocus();
  }

  /**
   * Resolves at once if the keys already go to the body. Otherwise calls share one Deferred until
   * the focus arrives, so that waiting commands run in the order of their calls.
   */
  restoreBakRange(): Deferred<unknown> {
    if (this.hasKeyboardFocus()) return Deferred.createResolvedDeferred();
    this.focusDeferred ??= new Deferred<unknown>({ cfg_disable_cancel: true });
    // Kept in a variable because the focus can arrive during the call of `focus` below, and the
    // field is null after that.
    const waiting = this.focusDeferred;
    const range = this.selection.isFocus() ? null : this.selection.getLastRange();
    range?.select(true);
    this.focus();
    // In a window that isn't the active one, the focus moves without an event.
    if (this.hasKeyboardFocus()) this.resolveFocusDeferred();
    return waiting;
  }

  /**
   * When the user switches to another window, the frame stays the active element of the page, and
   * the blur needs no action.
   */
  focusBlurHandler(event: Event): void {
    const { iframe } = this.frame;
    if (event.type === 'focus') {
      this.resolveFocusDeferred();
    } else if (iframe.ownerDocument.activeElement !== iframe) {
      // From now on, the caret can get lost without the user's doing.
      this.selection.getRange();
    }
  }

  /**
   * Takes effect only when the editor is ready. From then on a false value makes `execCommand`
   * reject and `nodeChanged` do nothing, while `setContent` still works.
   */
  setContentEditable(isEditable: unknown): Deferred<unknown> {
    return this.waitForEditorReady().then(() => {
      if (this.objectDisposed) return;
      this.isEditable = !!isEditable;
      this.getBody().contentEditable = String(this.isEditable);
      this.toolbar?.setEditable(isEditable);
      this.fire('ChangeContentEditable', this.isEditable);
    });
  }

  isContentEditable(): boolean {
    return this.isEditable;
  }

  // Content

  getContent(options: { outputCleanup?: boolean } = {}): string {
    // Fires before the body is read, so what a listener changes there is still in the result.
    this.fire('BeforeGetContent');
    const isForMail = options.outputCleanup !== false;
    const html = domHelper.withoutFillChar(this.getBody().innerHTML);
    const record: EditorContent = { content: removeEditingMarks(html) };
    if (!isForMail) record.outputCleanup = false;
    this.fire('AfterGetContent', record);
    return record.content ?? '';
  }

  setContent(
    content?: string | null,
    ignoreEvent?: boolean | 0 | 1,
    isSanitized?: boolean | 0 | 1,
  ): void {
    const record: EditorContent = { content };
    this.fire('BeforeSetContent', record);
    const html = record.content;
    const body = this.getBody();
    // Null and undefined skip both branches, so the old content stays, but the steps below and
    // their events still follow.
    if (html === '') {
      this.renderEmptyBlock();
    } else if (typeof html === 'string') {
      // The caller vouches only for the string it passed. One that a listener has replaced goes
      // through `sanitize` like any other.
      const isSafe = isSanitized && html === content;
      if (isSafe) setHtml(body, domHelper.withoutFillChar(html));
      else body.replaceChildren(this.sanitize(html));
    }
    // A body that is empty, or has nothing but one element listed in `dtd.$cdata`, gets a block to
    // type in. Otherwise loose content is wrapped: `one <b>two</b>` becomes one div around both.
    const onlyChild = body.childNodes.length === 1 ? body.firstElementChild : null;
    if (!body.firstChild || (onlyChild && dtd.$cdata[onlyChild.tagName])) {
      body.prepend(this.getEmptyBlock());
    } else {
      domHelper.wrapChildBlock(body, 'div');
    }
    // Works out the mark anew each time: 60,000 characters without a float set it, while a text of
    // 50,000 or a single float takes it off.
    this.getDoc().documentElement.toggleAttribute(
      'data-long',
      body.textContent.length > longTextLength && !this.hasFloat(),
    );
    recheckSpelling(body);
    this.selection.reset();
    if (!ignoreEvent) this.fire('AfterSetContent');
    this.fire('ChangeContent');
  }

  /** Removes what could run code or act on the page. Everything from outside passes through here. */
  sanitize(html: string): DocumentFragment {
    const text = domHelper.withoutFillChar(html);
    return this.cfg_sanitize_func?.(text) ?? sanitizeHtmlToFragment(text, editorProfile);
  }

  getEmptyBlock(): HTMLElement {
    if (this.cfg_block_render) return this.cfg_block_render.call(this);
    const block = this.getDoc().createElement('div');
    block.style.cssText = domHelper.blockDefaultStyle;
    setHtml(block, domHelper.fillHtml);
    return block;
  }

  renderEmptyBlock(): HTMLElement {
    const block = this.getEmptyBlock();
    this.getBody().replaceChildren(block);
    return block;
  }

  fillNode(element: Node): void {
    if (!isElement(element)) return;
    const block = this.getEmptyBlock();
    // The block goes in whole only where the element may contain it and isn't of the same kind. So
    // with the default block, a div gets just the filling and no second div inside.
    if (dtd[element.tagName]?.[block.tagName] && element.tagName !== block.tagName) {
      element.replaceChildren(block);
    } else {
      element.replaceChildren(...block.childNodes);
    }
  }

  /** Runs for each key, so it stops at the first letter. */
  isTextEmpty(): boolean {
    // Looks at text nodes only, so a body with just a picture counts as empty, as do spaces and
    // fill characters.
    const texts = this.getDoc().createTreeWalker(this.getBody(), NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      if (domHelper.withoutFillChar(texts.currentNode.nodeValue ?? '').trim()) return false;
    }
    return true;
  }

  hasNoContentNode(): boolean {
    return this.getBody().querySelector(domHelper.contentSelector) !== null;
  }

  isAlwaysPastePlain(): boolean {
    return !!this.cfg_always_paste_plain;
  }

  getDefaultLineHeight(): string {
    return this.cfg_default_line_height ?? '1.5';
  }

  override dispose(): void {
    this._disposeEditor();
    super.dispose();
  }

  _disposeEditor(): void {
    clearTimeout(this.nodeChangeTimer);
    // Plug-ins go first, while the toolbar, the key handling and the body are still there for
    // their own cleanup.
    for (const plugin of this.plugins) plugin.dispose();
    this.plugins = [];
    this.toolbar?.dispose();
    this.toolbar = null;
    this.keyNav.dispose();
    // Commands still waiting for the focus stay unsettled and don't run.
    this.focusDeferred = null;
    this.commands = Object.create(null);
    this.buttons = [];
    this.selection.reset();
    this.helpIframe = null;
    this.el.replaceChildren();
  }

  private collectPlugins(): void {
    // Drops empty entries and keeps the order, which preparing, initialising and disposing then
    // follow.
    this.plugins = (this.cfg_plugins ?? []).flatMap((Plugin) => (Plugin ? new Plugin() : []));
  }

  /**
   * Each plug-in starts when the one before has finished, also if that one returned a promise. A
   * failure skips the rest and rejects the chain.
   */
  private initPlugins(): Deferred<unknown> {
    let chain: Deferred<unknown> = Deferred.createResolvedDeferred();
    for (const plugin of this.plugins) {
      chain = chain.then(() => (this.objectDisposed ? undefined : plugin.initPlugin?.(this)));
    }
    return chain;
  }

  private buildToolbar(): void {
    if (!this.cfg_toolbar_manager_type) return;
    show(this.frame.toolbarWrap);
    this.toolbar = new this.cfg_toolbar_manager_type({
      cfg_dom_node: this.frame.toolbarWrap,
      cfg_get_editor: () => this,
      cfg_buttons: this.buttons,
      cfg_toolbar: this.cfg_toolbar ?? '',
    });
  }

  /** A command that runs inside another one is a part of it, and isn't announced. */
  private runCommand(command: EditorCommand, args: [string, ...unknown[]]): Deferred<unknown> {
    const run = () => this._callCmdFn('execCommand', args);
    // The empty Deferred in front turns an error thrown by the command into a rejection.
    if (this.isRunningCommand) return Deferred.createResolvedDeferred().then(run);
    const cmdName = args[0].toLowerCase();
    // Stays set while an asynchronous command is pending, so one started in that time counts as
    // nested, too.
    this.isRunningCommand = true;
    return Deferred.createResolvedDeferred()
      .then(() => {
        this.fire('BeforeExecCommand', cmdName);
        return run();
      })
      .then((result) => {
        if (!this.objectDisposed) this.announceCommand(command, cmdName);
        return result;
      })
      .then(
        (result) => {
          this.isRunningCommand = false;
          return result;
        },
        (error) => {
          this.isRunningCommand = false;
          // Returning the error itself would turn the failure into a success.
          return Deferred.createRejectedDeferred(error);
        },
      );
  }

  private announceCommand(command: EditorCommand, cmdName: string): void {
    this.fire('AfterExecCommand', cmdName);
    if (!command.ignoreContentChange) {
      const { documentElement } = this.getDoc();
      // A command can only take the mark off; of the methods here, `setContent` alone puts it on.
      // This comes before `ChangeContent`, so that its listeners find the final layout.
      if (documentElement.hasAttribute('data-long') && this.hasFloat()) {
        documentElement.removeAttribute('data-long');
      }
      BehaviorCollector.trackCount(`Editor.${cmdName}`);
      this.fire('ChangeContent', { cmdName });
    }
    if (!command.ignoreNodeChange) this.nodeChanged();
  }

  private hasFloat(): boolean {
    return this.getBody().querySelector(floatSelector) !== null;
  }

  /** Stricter than `isFocus`: a frame keeps its selection while the focus is elsewhere. */
  private hasKeyboardFocus(): boolean {
    const { iframe, doc, body } = this.frame;
    // The first test is about the page, the second about the document in the frame; keys reach the
    // body only if both hold.
    return iframe.ownerDocument.activeElement === iframe && doc.activeElement === body;
  }

  private resolveFocusDeferred(): void {
    const waiting = this.focusDeferred;
    // Emptied before resolving, since a waiting command runs right then and may ask for the focus
    // again.
    this.focusDeferred = null;
    waiting?.resolve(undefined);
  }
}
