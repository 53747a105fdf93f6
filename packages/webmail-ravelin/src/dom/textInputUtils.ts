type TextInput = HTMLInputElement | HTMLTextAreaElement | null | undefined;

export const textInputUtils = {
  /** Where the caret is in a text area or a plain text input. */
  getCursortPosition(element: HTMLElement): number | null | undefined {
    const hasCaret = element.matches('textarea, input[type=text i], input:not([type])');
    return hasCaret ? (element as HTMLInputElement).selectionStart : undefined;
  },

  moveCursorToStart(element: TextInput): void {
    element?.setSelectionRange(0, 0);
  },

  moveCursorToEnd(element: TextInput): void {
    element?.setSelectionRange(element.value.length, element.value.length);
  },
};
