/*
 * Watches the keyboard for an "@" and passes a marker element around it to a registered callback.
 * A matching key press starts a short timer, after which the focus, composition and selection are
 * checked and the text is wrapped. Timer, callback and cleanups are shared through the closure.
 */
import type { EditorPlugin } from 'roosterjs-content-model-types';
import { trackComposition } from '../core/composition.ts';
import { insertMentionNode, isKeyboardEventForAt, moveCursorTo } from './mentionNodes.ts';

/** The key event comes before its character is in the text. */
const DETECT_TIMER_DELAY = 10;

type OnAtDetected = (marker: HTMLElement) => void;

export function createMentionPlugin(): EditorPlugin & {
  setOnAtDetected(callback: OnAtDetected): void;
} {
  let onAtDetected: OnAtDetected | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let cleanups: (() => void)[] = [];

  return {
    getName: () => 'MentionPlugin',
    initialize(editor) {
      const composition = trackComposition(editor);
      const detect = () => {
        const selection = editor.getDocument().getSelection();
        // Splitting the text would abort a composition that has begun since.
        if (!selection || !editor.hasFocus() || composition.isComposing()) return;
        const marker = insertMentionNode(selection);
        if (!marker) return;
        // The marker is an element with one text child, so offset 1 is behind that text but still
        // inside, where further typing belongs.
        moveCursorTo(selection, marker, 1);
        onAtDetected?.(marker);
      };
      const onKeyDown = (event: Event) => {
        if (!(event instanceof KeyboardEvent) || event.isComposing || !isKeyboardEventForAt(event))
          return;
        // A second "@" within the delay replaces the pending detection.
        clearTimeout(timer);
        timer = setTimeout(detect, DETECT_TIMER_DELAY);
      };
      cleanups = [
        composition.dispose,
        editor.attachDomEvent({ keydown: { beforeDispatch: onKeyDown } }),
      ];
    },
    dispose() {
      // Emptying the list while reading it keeps a repeated call from running a cleanup twice.
      for (const cleanup of cleanups.splice(0)) cleanup();
      clearTimeout(timer);
      onAtDetected = undefined;
    },
    setOnAtDetected(callback) {
      onAtDetected = callback;
    },
  };
}
