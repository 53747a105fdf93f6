import { escapeHtmlEntities } from 'corvane-utils';
import { useEffect, useRef } from 'react';
import { formatVariable } from '#web/modules/editor/index.ts';
import type { ComposePage } from './composeViews.ts';

/** Returns the function that inserts a field where the user last worked: the subject or the body. */
export function useFieldInsertion({ composer, body, rootRef }: ComposePage) {
  const lastFocused = useRef<HTMLElement>(undefined);
  useEffect(() => {
    function remember({ target }: Event) {
      const isField =
        target instanceof HTMLElement &&
        (target.isContentEditable || target.matches('textarea, [name="subject"], iframe'));
      if (isField) lastFocused.current = target;
    }
    const { current: root } = rootRef;
    root?.addEventListener('focusin', remember);
    return () => root?.removeEventListener('focusin', remember);
  }, [rootRef]);

  function insertIntoSubject(input: HTMLInputElement, variable: string) {
    const { subject } = composer.value.mailData;
    const offset = input.selectionStart ?? 0;
    composer.setSubject(subject.slice(0, offset) + variable + subject.slice(offset));
    // The field shows the new subject only after the next render.
    setTimeout(() => {
      input.setSelectionRange(offset + variable.length, offset + variable.length);
      input.focus();
    });
  }

  return function onFieldClick(name: string) {
    const variable = formatVariable(name);
    const field = lastFocused.current;
    if (field instanceof HTMLInputElement) return insertIntoSubject(field, variable);
    if (field instanceof HTMLTextAreaElement && field.isConnected) {
      field.focus();
      // Unlike setting the value, this can be undone.
      document.execCommand('insertText', false, variable);
    } else {
      body.insertHtml(escapeHtmlEntities(variable));
    }
    body.syncEditorContent();
  };
}
