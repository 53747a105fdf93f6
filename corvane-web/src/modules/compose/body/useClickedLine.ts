import { type InputEvent, type MouseEvent, type SyntheticEvent, useRef } from 'react';

/**
 * Several clicks select a line with its break, or behind its text only the break. What is typed or pasted over
 * this leaves the break, or the next line would join it.
 */
export function useClickedLine() {
  const clicked = useRef<readonly [number, number]>(undefined);

  function leaveBreak({ currentTarget: text }: SyntheticEvent<HTMLTextAreaElement>): void {
    const { selectionStart: start, selectionEnd: end } = text;
    const isClicked = clicked.current?.[0] === start && clicked.current[1] === end;
    if (isClicked && text.value.slice(start, end).endsWith('\n'))
      text.setSelectionRange(start, end - 1);
  }

  return {
    onMouseUp({ detail, currentTarget }: MouseEvent<HTMLTextAreaElement>) {
      const { selectionStart, selectionEnd } = currentTarget;
      clicked.current = detail > 1 ? [selectionStart, selectionEnd] : undefined;
    },
    onBeforeInput(event: InputEvent<HTMLTextAreaElement>) {
      // An entire line brings its own break.
      if (!event.data.endsWith('\n')) leaveBreak(event);
    },
    onCompositionStart: leaveBreak,
  };
}
