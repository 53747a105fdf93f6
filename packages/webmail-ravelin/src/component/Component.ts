import { createClass } from '../class/createClass.ts';
import { extend } from '../class/extend.ts';
import { Deferred } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import { type EventHandler, eventTarget } from '../events/eventTarget.ts';
import { KeyNav, type KeyNavConfig } from '../keys/KeyNav.ts';
import { generator } from '../utils/generator.ts';
import { Children } from './Children.ts';
import type { HideArgs, ShowArgs } from './showArgs.ts';

export interface ComponentConfig {
  /** The element that the component is bound to. */
  cfg_dom_node: HTMLElement | null | undefined;
  cfg_dom_styles?: Record<string, domUtils.StyleValue>;
  /** Takes the element out of the document when the component is disposed. */
  cfg_remove_on_dispose?: 0 | 1;
  /** Where native events are listened for; the component's element by default. */
  cfg_get_event_target?: () => EventTarget | null;
}

const overtakenByHide = { fromHide: 1 };

/**
 * The base of all widgets. It is bound to an element that exists already, shows and hides it in
 * steps that may take time, and owns child objects.
 */
export class Component extends createClass({ Implements: [eventTarget, Children] }) {
  static override className = 'Component';

  declare el: HTMLElement;
  declare componentId: string;
  declare cfg_dom_styles: ComponentConfig['cfg_dom_styles'];
  declare cfg_remove_on_dispose: 0 | 1;
  declare private showing: Deferred | null;
  declare private hiding: Deferred | null;
  declare private showCycleHandlers: { name: string; handler: EventHandler }[];

  constructor(config: ComponentConfig) {
    super(extend(config, { cfg_remove_on_dispose: 0 as const }));
  }

  override initialize(config: ComponentConfig): void {
    const { cfg_dom_node, ...others } = config;
    super.initialize(others);
    if (!cfg_dom_node) throw new Error(`${this.__CLASS_NAME} , DOM element not exist`);
    this.el = cfg_dom_node;
    this.cfg_get_event_target ??= () => this.el;
    this.markComponentType();
    this.el.id ||= generator.id();
    this.componentId = this.el.id;
    if (this.cfg_dom_styles) domUtils.setStyles(this.el, this.cfg_dom_styles);
    this.showing = null;
    this.hiding = null;
    this.showCycleHandlers = [];
  }

  getDomNode(): HTMLElement {
    return this.el;
  }

  isShown(): boolean {
    return !this.objectDisposed && domUtils.isShown(this.el);
  }

  /** Whether it is closing, which can take as long as its animation. */
  isHiding(): boolean {
    return !!this.hiding;
  }

  /**
   * Resolves when the component is shown. Rejects with `args` when it is shown already, or about to
   * be, and with `{ fromHide: 1 }` when `hide` comes in between.
   */
  show(args?: ShowArgs): Deferred {
    if (this.objectDisposed || this.isShown()) return Deferred.createRejectedDeferred(args);
    this.hiding?.cancel({ fromShow: 1 });
    if (this.showing) return Deferred.createRejectedDeferred(args);

    const showArgs = args ?? {};
    const start = new Deferred();
    const showing = start
      .then(() => this._beforeShow(showArgs))
      .then(() => {
        this.bindShowCycleHandlers(showArgs);
        this.fire('BeforeShow', showArgs);
      })
      .then(() => this._doShow(showArgs))
      .then(() => this._afterShow(showArgs))
      .then(() => void this.fire('AfterShow', showArgs));
    this.showing = showing;
    showing.always((reason) => {
      if (this.showing === showing) this.showing = null;
      // A hide that came in between still needs them.
      if (showing.isRejected() && reason !== overtakenByHide) this.unbindShowCycleHandlers();
    });
    start.resolve();
    return showing;
  }

  /**
   * Resolves when the component is hidden. Rejects with `args` when it is about to be hidden
   * already, and with `{ fromShow: 1 }` when `show` comes in between.
   */
  hide(args?: HideArgs): Deferred {
    if (this.objectDisposed) return Deferred.createRejectedDeferred(args);
    this.showing?.cancel(overtakenByHide);
    if (this.hiding) return Deferred.createRejectedDeferred(args);

    const hideArgs = args ?? {};
    const start = new Deferred();
    const hiding = start
      .then(() => this._beforeHide(hideArgs))
      .then(() => void this.fire('BeforeHide', hideArgs))
      .then(() => this._doHide(hideArgs))
      .then(() => this._afterHide(hideArgs))
      .then(() => {
        this.fire('AfterHide', hideArgs);
        this.unbindShowCycleHandlers();
      });
    this.hiding = hiding;
    hiding.always(() => {
      if (this.hiding === hiding) this.hiding = null;
    });
    start.resolve();
    return hiding;
  }

  /** Adds a handler that is removed after the next `AfterHide`. */
  onForShow<Name extends string>(name: Name, handler: EventHandler<Name>): void {
    this.on(name, handler);
    this.showCycleHandlers.push({ name, handler: handler as EventHandler });
  }

  /** Tells the children that are shown to adapt to a new size. */
  resizeComponent(): void {
    for (const child of this.getChildren() ?? []) {
      if (child.isShown?.()) child.resizeComponent?.();
    }
  }

  /** Creates a key navigator on the component's element. It is disposed with the component. */
  createKeyNav<Nav extends KeyNav = KeyNav>(
    NavClass?: (new (config: KeyNavConfig) => Nav) | null,
    config: Partial<KeyNavConfig> = {},
  ): Nav | KeyNav {
    return this.registerChild(new (NavClass ?? KeyNav)({ cfg_target: this.el, ...config }));
  }

  override dispose(): void {
    this.unbindShowCycleHandlers();
    const { showing, hiding } = this;
    this.showing = null;
    this.hiding = null;
    showing?.cancel({ reason: 'DISPOSE_REJECT' });
    hiding?.cancel({ reason: 'DISPOSE_REJECT' });
    if (this.cfg_remove_on_dispose) domUtils.remove(this.el);
    else domUtils.unbind(this.el);
    Object.assign(this, { el: null });
    super.dispose();
  }

  /** Clicks go to the component whose element is the nearest one with this mark. */
  protected markComponentType(): void {
    this.el.setAttribute('jstype', this.__CLASS_NAME);
  }

  // Each step can return a deferred, which the next one waits for.

  _beforeShow(_args: ShowArgs): Deferred<unknown> {
    return Deferred.createResolvedDeferred();
  }

  _doShow(_args: ShowArgs): unknown {
    return domUtils.show(this.el);
  }

  _afterShow(_args: ShowArgs): Deferred<unknown> {
    return Deferred.createResolvedDeferred();
  }

  _beforeHide(_args: HideArgs): unknown {
    return undefined;
  }

  _doHide(_args: HideArgs): unknown {
    return domUtils.hide(this.el);
  }

  _afterHide(_args: HideArgs): unknown {
    return undefined;
  }

  private bindShowCycleHandlers({ onForShow = {} }: ShowArgs): void {
    for (const [name, handlers] of Object.entries(onForShow)) {
      for (const handler of [handlers].flat()) this.onForShow(name, handler as EventHandler);
    }
  }

  private unbindShowCycleHandlers(): void {
    for (const { name, handler } of this.showCycleHandlers) this.offByFunc(name, handler);
    this.showCycleHandlers = [];
  }
}
