import { Input, type InputProps, type InputRef } from 'antd';
import { CheckOutlinedIcon, CloseOutlinedIcon, IconButton } from 'corvane-component';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useFocusReturn } from '../useFocusReturn.ts';

const Line = styled.span`
  display: inline-flex;
  align-items: center;
  gap: 2px;
  width: 100%;
  min-width: 0;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

export interface InPlaceEditorProps {
  value: string;
  size?: InputProps['size'];
  maxLength?: number;
  /** While a submission runs. */
  disabled?: boolean;
  onChange: (value: string) => void;
  onCancel: () => void;
  onSubmit: () => void;
}

/** An inline editor for a name: Enter saves, Escape cancels. */
export function InPlaceEditor({
  value,
  size = 'small',
  maxLength,
  disabled = false,
  onChange,
  onCancel,
  onSubmit,
}: InPlaceEditorProps) {
  const { t } = useTranslation();
  const input = useRef<InputRef>(null);
  useFocusReturn();

  useEffect(() => input.current?.select(), []);
  // The browser takes the focus from a disabled input; after a failure the user types on.
  useEffect(() => {
    if (!disabled) input.current?.focus();
  }, [disabled]);

  const handleKey = (event: KeyboardEvent) => {
    // The row around has keys of its own: letters that search, arrows that select.
    event.stopPropagation();
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter') onSubmit();
    if (event.key === 'Escape') onCancel();
  };

  return (
    <Line onClick={(event) => event.stopPropagation()}>
      <Input
        ref={input}
        aria-label={t('misctext.name')}
        value={value}
        size={size}
        maxLength={maxLength}
        disabled={disabled}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={handleKey}
      />
      <IconButton
        title={t('misctext.save')}
        size={24}
        icon={<CheckOutlinedIcon size={14} />}
        disabled={disabled}
        onClick={onSubmit}
      />
      <IconButton
        title={t('misctext.cancel')}
        size={24}
        icon={<CloseOutlinedIcon size={14} />}
        disabled={disabled}
        onClick={onCancel}
      />
    </Line>
  );
}
