import { type RefObject, useEffect, useMemo } from 'react';
import {
  insertTyped,
  isTextField,
  isTypingAhead,
  keepTypedAhead,
  startTypeAhead,
  takeTypedAhead,
} from '#web/utils/index.ts';
import type { EditorRef } from '../body/waitForPendingEditorChanges.ts';
import { getTextId, keepTypedWords } from '../composer/typeAhead.ts';
import type { Composer } from '../tabs/composeWindows.ts';

/** Writes into the field that has the focus. */
export function writeTyped(typed: string): void {
  const { activeElement } = document;
  if (typed && isTextField(activeElement)) insertTyped(activeElement, typed);
}

/** Leads from the fields to the text, also while the code of its editor is loading. */
export function useTextFocus(
  composer: Composer,
  editorRef: EditorRef,
  rootRef: RefObject<HTMLElement | null>,
) {
  const textFocus = useMemo(() => {
    const textField = { composeId: getTextId(composer) };
    return {
      focusText(typed = ''): void {
        if (editorRef.current) {
          editorRef.current.focus?.();
          writeTyped(typed);
          return;
        }
        // The user has clicked there twice.
        if (isTypingAhead(textField)) return;
        // What is typed from now on isn't meant for the field that the user comes from.
        if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
        const keepText = (text: string) => keepTypedWords(composer, text);
        startTypeAhead(textField, { text: typed, keepText });
      },
      /** Call it with each new editor. */
      enterText(): void {
        if (!isTypingAhead(textField)) return;
        // Whoever has gone back to a field stays there.
        if (rootRef.current?.contains(document.activeElement)) keepTypedAhead(textField);
        else {
          editorRef.current?.focus?.();
          writeTyped(takeTypedAhead(textField));
        }
      },
      /** Writes into the mail what was typed for an editor that is still loading. */
      commitText: () => keepTypedAhead(textField),
    };
  }, [composer, editorRef, rootRef]);
  // The page can go away before the editor is there.
  useEffect(() => () => textFocus.commitText(), [textFocus]);
  return textFocus;
}
