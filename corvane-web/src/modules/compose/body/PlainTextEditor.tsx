import { type Ref, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { ComposeEditorHandle } from '#web/modules/editor/index.ts';

const TextArea = styled.textarea`
  display: block;
  box-sizing: border-box;
  width: 100%;
  padding: 12px 16px;
  border: 0;
  outline: 0;
  background: none;
  color: ${({ theme }) => theme.colorTextPrimary};
  font: inherit;
  line-height: 1.5;
  resize: none;
  field-sizing: content;
`;

/** Leaves the caret, the focus and what is in view alone. */
function insertAt(area: HTMLTextAreaElement, text: string, offset: number): void {
  // Only a field with the focus can note it for undo.
  if (document.activeElement !== area) {
    area.setRangeText(text, offset, offset, 'preserve');
    return;
  }
  const { selectionStart, selectionEnd, selectionDirection } = area;
  const move = (place: number) => (place > offset ? place + text.length : place);
  const scrolled: [Element, number][] = [];
  for (let each: Element | null = area; each; each = each.parentElement) {
    scrolled.push([each, each.scrollTop]);
  }
  area.setSelectionRange(offset, offset);
  document.execCommand('insertText', false, text);
  area.setSelectionRange(move(selectionStart), move(selectionEnd), selectionDirection);
  for (const [element, top] of scrolled) element.scrollTop = top;
}

export interface PlainTextEditorProps {
  ref?: Ref<ComposeEditorHandle>;
  /** Read once, at mount. */
  defaultValue: string;
  onChange?: () => void;
  onBlur?: () => void;
  marginTop?: number;
  autoFocus?: boolean;
  initialCaretOffset?: number;
}

export function PlainTextEditor({
  ref,
  defaultValue,
  onChange,
  marginTop = 0,
  autoFocus = false,
  initialCaretOffset,
  ...props
}: PlainTextEditorProps) {
  const { t } = useTranslation();
  const textArea = useRef<HTMLTextAreaElement>(null);
  const initialText = useRef(defaultValue);
  const start = useRef({ autoFocus, offset: initialCaretOffset });
  const isDirty = useRef(false);

  useImperativeHandle(
    ref,
    () => ({
      focus: () => textArea.current?.focus(),
      getContent: () => textArea.current?.value ?? '',
      insertTextAt(text, offset) {
        if (textArea.current) insertAt(textArea.current, text, offset);
        isDirty.current = true;
      },
      getCaretOffset: () => textArea.current?.selectionStart,
      isDirty: () => isDirty.current,
      cleanDirty() {
        isDirty.current = false;
      },
    }),
    [],
  );

  useLayoutEffect(() => {
    const { autoFocus: takesFocus, offset } = start.current;
    if (offset !== undefined) textArea.current?.setSelectionRange(offset, offset);
    // In this order, the caret is in view.
    if (takesFocus) textArea.current?.focus();
  }, []);

  return (
    <TextArea
      {...props}
      ref={textArea}
      aria-label={t('editor.rooster.body')}
      defaultValue={initialText.current}
      style={{ marginTop, minHeight: `calc(100% - ${marginTop}px)` }}
      onChange={() => {
        isDirty.current = true;
        onChange?.();
      }}
    />
  );
}
