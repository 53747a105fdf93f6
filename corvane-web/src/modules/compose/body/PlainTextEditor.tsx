import { type Ref, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { ComposeEditorHandle } from '#web/modules/editor/index.ts';
import { useClickedLine } from './useClickedLine.ts';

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

/** Where the user has stopped writing: two empty lines stand above the signature, and a line above the quote. */
const findTextEnd = (text: string) => text.trimEnd().search(/\n{3}|\n+-{66}\n|$/);

export interface PlainTextEditorProps {
  ref?: Ref<ComposeEditorHandle>;
  /** Read once, at mount. */
  defaultValue: string;
  onChange?: () => void;
  onBlur?: () => void;
  marginTop?: number;
  autoFocus?: boolean;
  /** Infinity is where the user has stopped writing. */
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
  const clickedLine = useClickedLine();

  useImperativeHandle(
    ref,
    () => ({
      focus: () => textArea.current?.focus(),
      getContent: () => textArea.current?.value ?? '',
      getTextArea: () => textArea.current ?? undefined,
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
    const caret = offset === Number.POSITIVE_INFINITY ? findTextEnd(initialText.current) : offset;
    if (caret !== undefined) textArea.current?.setSelectionRange(caret, caret);
    // In this order, the caret is in view.
    if (takesFocus) textArea.current?.focus();
  }, []);

  return (
    <TextArea
      {...props}
      {...clickedLine}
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
