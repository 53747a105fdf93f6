import { animation } from '../animation/animation.ts';
import { createClass } from '../class/createClass.ts';
import { extend } from '../class/extend.ts';
import { bindEscKeyHide } from '../component/bindEscKeyHide.ts';
import { ClickHandler } from '../component/ClickHandler.ts';
import { Component, type ComponentConfig } from '../component/Component.ts';
import type { HideArgs, ShowArgs } from '../component/showArgs.ts';
import { Deferred } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import type { EventHandler } from '../events/eventTarget.ts';
import { componentWrapTpl } from '../templates/frames.ts';
import { joinClassNames } from '../utils/joinClassNames.ts';
import { forwardEvents } from './forwardEvents.ts';
import { Repaint } from './Repaint.ts';

/** The component in a layer. The layer adds `cfg_dom_node` to its configuration. */
export interface HostedComponentConfig {
  type: new (config: never) => Component;
  args?: object;
}

export interface LayerConfig extends Partial<ComponentConfig> {
  cfg_class_name?: string;
  /** Its markup has one element `e_l_component_wrap`, on which the component is created. */
  cfg_content_render?: (values?: never) => string;
  cfg_content_render_args?: object;
  cfg_component?: HostedComponentConfig;
  /** 0 shows it without an animation. */
  cfg_animation?: 0 | 1;
  /** Keeps the layer when it is hidden. Other layers dispose themselves. */
  cfg_global_layer?: 0 | 1;
  /** 0 leaves the focus where it is. */
  cfg_take_focus?: 0 | 1;
}

const shownLayers = new Set<Layer>();

/**
 * A component above the page with another component in it: the base of menus and dialogs. It takes
 * the focus and gives it back, closes on Escape, and fires the events of the component in it.
 */
export class Layer extends createClass({
  Extends: Component,
  Implements: [ClickHandler, Repaint],
}) {
  static override className = 'Layer';

  declare cfg_class_name: string | undefined;
  declare cfg_content_render: LayerConfig['cfg_content_render'];
  declare cfg_content_render_args: object | undefined;
  declare cfg_component: HostedComponentConfig | undefined;
  declare cfg_animation: 0 | 1;
  declare cfg_global_layer: 0 | 1 | undefined;
  declare cfg_take_focus: 0 | 1;
  /** Of the present or latest showing. */
  declare protected showArgs: ShowArgs;
  declare private hosted: Component | null;
  declare private focusedBefore: HTMLElement | null;
  declare private opening: Deferred | null;
  declare private disposal: ReturnType<typeof setTimeout> | undefined;

  constructor(config: LayerConfig = {}) {
    extend(config, { cfg_animation: 1, cfg_take_focus: 1, cfg_remove_on_dispose: 1 });
    super({ ...config, cfg_dom_node: config.cfg_dom_node ?? createLayerNode() });
  }

  override initialize(config: ComponentConfig): void {
    super.initialize(config);
    domUtils.addClass(this.el, joinClassNames('e_l_wrap e_l_box_shadow', this.cfg_class_name));
    this.showArgs = {};
    this.hosted = null;
    this.focusedBefore = null;
    this.opening = null;
    this.disposal = undefined;
    bindEscKeyHide(this);
    this.on('AfterHide', () => {
      if (!this.cfg_global_layer) this.disposal = setTimeout(() => this.dispose());
    });
  }

  override afterInitialize(): void {
    super.afterInitialize();
    this.renderLayer();
  }

  /** The component in the layer. */
  getComponent(): Component | null {
    return this.hosted;
  }

  /** Shows the layer at `args.trigger`, or hides it if it is shown. */
  toggle(args?: ShowArgs): Deferred {
    return this.isShown() ? this.hide() : this.show(args);
  }

  /** Handlers get the component in the layer as `this`. */
  override onForShow<Name extends string>(name: Name, handler: EventHandler<Name>): void {
    super.onForShow<Name>(name, (data, event) => {
      handler.call(this.getComponent() ?? this, data, event);
    });
  }

  /** Whether the node is in this layer, in what opened it, or in a layer opened from this one. */
  isInside(node: Node | null): boolean {
    const opener = this.getOpener();
    return (
      domUtils.isInside(node, this.el) ||
      (!!opener && domUtils.isInside(node, opener)) ||
      this.getNestedLayers().some((layer) => layer.isInside(node))
    );
  }

  override dispose(): void {
    clearTimeout(this.disposal);
    this.opening?.resolve();
    for (const layer of this.getNestedLayers()) layer.dispose();
    this.returnFocus();
    shownLayers.delete(this);
    super.dispose();
  }

  override _beforeShow(args: ShowArgs): Deferred<unknown> {
    clearTimeout(this.disposal);
    this.showArgs = args;
    const { activeElement } = document;
    if (!domUtils.isInside(activeElement, this.el)) {
      this.focusedBefore = activeElement as HTMLElement | null;
    }
    const { onForShow: _ownHandlers, ...componentArgs } = args;
    return Deferred.createResolvedDeferred()
      .then(() => (args.renderArgs ? this.renderLayer(args.renderArgs) : undefined))
      .then(() => super._beforeShow(args))
      .then(() => {
        const { hosted } = this;
        return hosted && !hosted.isShown() ? hosted.show(componentArgs) : undefined;
      });
  }

  override _afterShow(args: ShowArgs): Deferred<unknown> {
    shownLayers.add(this);
    if (this.cfg_animation) this.opening = this._animate(true);
    if (this.cfg_take_focus && !domUtils.isInside(document.activeElement, this.el)) {
      this._takeFocus();
    }
    return super._afterShow(args);
  }

  override _beforeHide(args: HideArgs): unknown {
    for (const layer of this.getNestedLayers()) layer.hide();
    this.returnFocus();
    shownLayers.delete(this);
    return super._beforeHide(args);
  }

  override _doHide(args: HideArgs): unknown {
    const isAnimated = this.cfg_animation && this.isShown();
    const closing = isAnimated ? this._animate(false) : Deferred.createResolvedDeferred();
    return closing.then(() => super._doHide(args));
  }

  override _afterHide(args: HideArgs): unknown {
    this.hosted?.hide();
    return super._afterHide(args);
  }

  _animate(isOpening: boolean): Deferred {
    return animation.animate(this.el, animation.dropdown(isOpening));
  }

  _takeFocus(): void {
    this.el.focus({ preventScroll: true });
  }

  /** Creates the component in the content. */
  _createComponent(): Component | null {
    const wrap = domUtils.find(this.el, '.e_l_component_wrap');
    if (!this.cfg_component || !wrap) return null;
    const { type: HostedComponent, args } = this.cfg_component;
    // It shows with the layer.
    domUtils.hide(wrap);
    const component = new HostedComponent({ ...args, cfg_dom_node: wrap } as never);
    forwardEvents(component, this);
    return this.registerChild(component);
  }

  /** Renders the content, and creates the component in it. */
  renderLayer(renderArgs?: object): Deferred<unknown> {
    if (this.hosted) this.removeChild(this.hosted.componentId);
    const render = this.cfg_content_render ?? componentWrapTpl;
    const values = extend({ ...renderArgs }, this.cfg_content_render_args);
    domUtils.setHtml(this.el, render(values as never));
    this.hosted = this._createComponent();
    return Deferred.createResolvedDeferred();
  }

  /** The layers that were opened from this one. */
  protected getNestedLayers(): Layer[] {
    return [...shownLayers].filter((layer) => {
      const opener = layer.getOpener();
      return opener && domUtils.isInside(opener, this.el);
    });
  }

  private getOpener(): HTMLElement | null | undefined {
    return this.showArgs.trigger ?? this.showArgs.alignTarget;
  }

  private returnFocus(): void {
    const { activeElement } = document;
    if (domUtils.isInside(activeElement, this.el))
      this.focusedBefore?.focus({ preventScroll: true });
    this.focusedBefore = null;
  }
}

function createLayerNode(): HTMLElement {
  return domUtils.append(document.body, '<div style="display: none"></div>');
}
