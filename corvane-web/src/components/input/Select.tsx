import { Select as AntdSelect, type RefSelectProps, type SelectProps } from 'antd';
import { type RefAttributes, useId } from 'react';

type AnyOption = NonNullable<SelectProps['options']>[number];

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
