/*
 * Animates a component between its own place and the element that opened it. Both methods resolve
 * at once where animation is not supported, and use the general dialog animations when there is no
 * trigger. Otherwise they run between `atPlace` and the transform from `atTrigger`, in opposite
 * directions.
 */
import { animation } from '../animation/animation.ts';
import { createMixin } from '../class/Mixin.ts';
import { Deferred } from '../deferred/Deferred.ts';
import { getPosition } from '../dom/geometry.ts';
import { env } from '../env/env.ts';
import type { Component } from './Component.ts';

export interface TriggerToggleMembers {
  /** Grows the component out of the element that opened it. */
  triggerOpen(trigger?: HTMLElement | null): Deferred<unknown>;
  /** Shrinks it back into that element. */
  triggerClose(trigger?: HTMLElement | null): Deferred<unknown>;
}

const atPlace = { translateX: 0, translateY: 0, scale: 1 };

export const TriggerToggle = createMixin<TriggerToggleMembers, Component>({
  mixinName: 'TriggerToggle',

  members: {
    triggerOpen(trigger) {
      if (!env.Support.Animation) return Deferred.createResolvedDeferred();
      if (!trigger) return animation.animate(this.el, animation.dialogOpen());
      // The origin at the top left corner keeps that corner fixed while scaling, so the
      // translation brings it exactly to the trigger's corner.
      return animation.animate(this.el, {
        playParam: { duration: 300, timing: 'ease-out', transformOrigin: '0% 0%' },
        animSetting: { animType: 'trigger-open' },
        keyframe: [
          { p: '0%', transform: atTrigger(this.el, trigger), attributes: { opacity: 0.4 } },
          { p: '100%', transform: atPlace, attributes: { opacity: 1 } },
        ],
      });
    },

    triggerClose(trigger) {
      if (!env.Support.Animation) return Deferred.createResolvedDeferred();
      if (!trigger) return animation.animate(this.el, animation.dialogClose());
      return animation.animate(this.el, {
        playParam: { duration: 300, timing: 'ease-in', transformOrigin: '0% 0%' },
        animSetting: { animType: 'trigger-close' },
        keyframe: [
          { p: '0%', transform: atPlace, attributes: { opacity: 1 } },
          { p: '100%', transform: atTrigger(this.el, trigger), attributes: { opacity: 0.8 } },
        ],
      });
    },
  },
});

/**
 * For a trigger at 500, 80 and an element with `left: 300px` and `top: 200px`, the translation is
 * 200, -120. The inline styles are read, so the element must be placed before this runs; an empty
 * style counts as 0.
 */
function atTrigger(element: HTMLElement, trigger: HTMLElement) {
  const { left, top } = getPosition(trigger);
  return {
    translateX: left - (Number.parseInt(element.style.left, 10) || 0),
    translateY: top - (Number.parseInt(element.style.top, 10) || 0),
    scale: 0.1,
  };
}
