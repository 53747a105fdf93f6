import { extend } from '../class/extend.ts';
import { createMixin } from '../class/Mixin.ts';
import type { Component } from '../component/Component.ts';
import { Deferred } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';

type RenderArgs = object | null | undefined;
type RenderArgsFunction = () => RenderArgs | Deferred<RenderArgs>;

export interface ComponentRenderMembers {
  cfg_component_render?: ((values?: never) => string) | null;
  /** Values for the template, or a function that returns them or a deferred of them. */
  cfg_component_render_args?: RenderArgs | RenderArgsFunction;
  /** Renders the content again. `args` win over the configured values. */
  _doRender(args?: object): Deferred<unknown>;
}

/** The component's content comes from a template. */
export const ComponentRender = createMixin<ComponentRenderMembers, Component>({
  mixinName: 'ComponentRender',

  initialize() {
    this._doRender();
  },

  members: {
    _doRender(args) {
      const { cfg_component_render_args: configured } = this;
      const values =
        typeof configured === 'function'
          ? (configured as RenderArgsFunction).call(this)
          : configured;
      return Deferred.when<RenderArgs>(values).then((options) => {
        if (this.objectDisposed || !this.cfg_component_render) return;
        const merged = extend({ ...args }, options);
        domUtils.setHtml(this.el, this.cfg_component_render(merged as never));
      });
    },
  },
});
