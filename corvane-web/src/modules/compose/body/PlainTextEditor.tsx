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
  initialCaretOffset,
  ...props
}: PlainTextEditorProps) {
  const { t } = useTranslation();
  const textArea = useRef<HTMLTextAreaElement>(null);
  const initialText = useRef(defaultValue);
  const startOffset = useRef(initialCaretOffset);
  const isDirty = useRef(false);

  useImperativeHandle(
    ref,
    () => ({
      focus: () => textArea.current?.focus(),
      getContent: () => textArea.current?.value ?? '',
      insertTextAt(text, offset) {
        textArea.current?.setRangeText(text, offset, offset, 'preserve');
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
    if (startOffset.current === undefined) return;
    textArea.current?.setSelectionRange(startOffset.current, startOffset.current);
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
