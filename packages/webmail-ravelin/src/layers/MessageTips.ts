/*
 * Shows a message from a template and hides it when its close control is clicked. The animated
 * variant waits until the base class is ready to show, then splits the message into one span per
 * character and gives each an endless animation. It keeps the running animations in a list, so
 * that a new showing or the disposal can end them.
 */
import { animation } from '../animation/animation.ts';
import { createClass } from '../class/createClass.ts';
import { extend } from '../class/extend.ts';
import { ClickHandler } from '../component/ClickHandler.ts';
import { Component, type ComponentConfig } from '../component/Component.ts';
import type { ShowArgs } from '../component/showArgs.ts';
import type { Deferred } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import { env } from '../env/env.ts';
import { messageTipsTpl } from '../templates/controls.ts';
import type { TextValues } from '../templates/runtime.ts';
import { ComponentRender, type ComponentRenderMembers } from './ComponentRender.ts';

export interface MessageTipsConfig extends ComponentConfig {
  cfg_component_render?: ComponentRenderMembers['cfg_component_render'];
  cfg_component_render_args?: TextValues;
}

/** A message that users can close. */
export class MessageTips extends createClass({
  Extends: Component,
  Implements: [ComponentRender, ClickHandler],
}) {
  static override className = 'MessageTips';

  constructor(config: MessageTipsConfig) {
    // The default template applies only if `config` has none.
    super(extend(config, { cfg_component_render: messageTipsTpl }));
  }

  override domClickHandler(value: string): void {
    if (value === 'close') this.hide();
  }
}

/** Its characters darken one after another. */
export class NeonTips extends MessageTips {
  static override className = 'NeonTips';

  declare private animations: Deferred[];

  override initialize(config: ComponentConfig): void {
    super.initialize(config);
    this.animations = [];
  }

  override _beforeShow(args: ShowArgs): Deferred<unknown> {
    return super._beforeShow(args).then((value) => {
      if (env.Support.Animation) this.animateText();
      return value;
    });
  }

  override dispose(): void {
    this.stopAnimations();
    super.dispose();
  }

  private animateText(): void {
    const textNode = domUtils.find(this.el, '.e_msg_tips_txt');
    if (!textNode) return;
    // Showing again replaces the spans, so the old animations must end first; they repeat forever
    // and would go on for removed spans.
    this.stopAnimations();
    // Spreading a string splits it by code points, so an emoji stored as a surrogate pair stays in
    // one span.
    const spans = [...domUtils.getText(textNode)].map((character) => {
      const span = document.createElement('span');
      span.textContent = character;
      return span;
    });
    textNode.replaceChildren(...spans);
    this.animations = spans.map((span, index) =>
      animation.animate(span, {
        playParam: { duration: 1500, timing: 'linear', iteration: 'infinite' },
        animSetting: { animType: 'text-neon' },
        keyframe: [
          {
            p: `${(((index + 1) * 100) / spans.length).toFixed(1)}%`,
            attributes: { color: 'var(--dt-color-text-primary, #000000)' },
          },
        ],
      }),
    );
  }

  private stopAnimations(): void {
    // An infinite animation has no end of its own, so its deferred is resolved here.
    for (const running of this.animations) running.resolve();
    this.animations = [];
  }
}
