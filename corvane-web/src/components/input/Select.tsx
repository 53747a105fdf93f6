import { Select as AntdSelect, type RefSelectProps, type SelectProps } from 'antd';
import { type KeyboardEvent, type RefAttributes, useId } from 'react';

type AnyOption = NonNullable<SelectProps['options']>[number];

/**
 * For the `onInputKeyDown` of a select among text fields. Tab chooses the marked entry, as always, but also
 * leads on: antd keeps the focus in the select, which would take the next words.
 */
export function leaveByTab(event: KeyboardEvent): void {
  if (event.key === 'Tab') event.preventDefault = () => undefined;
}

/** A select whose chosen value screen readers read out; antd shows it beside an empty input. */
export function Select<Value, Option extends AnyOption = AnyOption>(
  props: SelectProps<Value, Option> & RefAttributes<RefSelectProps>,
) {
  const valueId = useId();
  const { mode, labelRender, placeholder, 'aria-describedby': description } = props;
  // The tags of several values are elements of their own.
  if (mode) return <AntdSelect {...props} />;
  return (
    <AntdSelect
      {...props}
      aria-describedby={[valueId, description].filter(Boolean).join(' ')}
      placeholder={placeholder && <span id={valueId}>{placeholder}</span>}
      labelRender={(chosen) => (
        <span id={valueId}>
          {labelRender ? labelRender(chosen) : (chosen.label ?? chosen.value)}
        </span>
      )}
    />
  );
}
