import type { Component } from './Component.ts';

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    EscKeyHide: undefined;
  }
}

/** Hides the component when Escape is released in it, unless a handler stops `EscKeyHide`. */
export function bindEscKeyHide(component: Component): void {
  component.el.tabIndex = 0;
  const keyNav = component.createKeyNav();
  keyNav.addShortcut('esc', 'cancel', 'keyup');
  // What is around the component would close too.
  keyNav.addShortcut('esc', 'press');
  let isForComposition = false;
  keyNav.on('KeyCommand', ({ command, evt }) => {
    if (command === 'press') {
      // It leaves the input method's suggestions, which are gone when the key is released.
      isForComposition = evt.isComposing;
      return;
    }
    if (isForComposition) {
      isForComposition = false;
      return;
    }
    if (!component.fire('EscKeyHide').isImmediatePropagationStopped()) component.hide();
  });
}
