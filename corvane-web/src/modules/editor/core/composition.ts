import type { IEditor } from 'roosterjs-content-model-types';

export interface CompositionTracker {
  isComposing(): boolean;
  /** Runs `edit` at once, or right after the current composition has ended. */
  whenIdle(edit: () => void): Promise<void>;
  dispose(): void;
}

/**
 * Every model edit rebuilds the paragraph that holds the caret, which would abort an input method
 * or a dead key. Edits that the user did not start go through here.
 */
export function trackComposition(editor: IEditor): CompositionTracker {
  let composition: PromiseWithResolvers<void> | undefined;
  const start = () => {
    composition ??= Promise.withResolvers();
  };
  const end = () => {
    composition?.resolve();
    composition = undefined;
  };
  const detach = editor.attachDomEvent({
    compositionstart: { beforeDispatch: start },
    compositionend: { beforeDispatch: end },
    blur: { beforeDispatch: end },
  });
  return {
    isComposing: () => composition !== undefined,
    async whenIdle(edit) {
      if (composition) await composition.promise;
      if (!editor.isDisposed()) edit();
    },
    dispose() {
      detach();
      end();
    },
  };
}
