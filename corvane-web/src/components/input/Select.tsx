import { Select as AntdSelect, type RefSelectProps, type SelectProps } from 'antd';
import { type KeyboardEvent, type ReactNode, type RefAttributes, useId } from 'react';

type AnyOption = NonNullable<SelectProps['options']>[number];

/**
 * For the `onInputKeyDown` of a select among text fields. Tab leads on: antd keeps the focus in the select,
 * which would take the next words. It chooses the marked entry only if the user has marked it on purpose.
 * The first one is always marked, and the mouse marks what it passes.
 */
export function leaveByTab(event: KeyboardEvent, choosesMarked: boolean): void {
  if (event.key !== 'Tab') return;
  event.preventDefault = () => undefined;
  // The list goes by this code.
  if (!choosesMarked) event.which = 0;
}

/** The list stays open, and a second click on an entry would remove what the first one has added. */
const takeBackNoDoubleClick = (list: ReactNode) => (
  <div onClickCapture={(event) => event.detail > 1 && event.stopPropagation()}>{list}</div>
);

/** A select whose chosen value screen readers read out; antd shows it beside an empty input. */
export function Select<Value, Option extends AnyOption = AnyOption>(
  props: SelectProps<Value, Option> & RefAttributes<RefSelectProps>,
) {
  const valueId = useId();
  const { mode, labelRender, placeholder, 'aria-describedby': description } = props;
  // The tags of several values are elements of their own.
  if (mode) return <AntdSelect {...props} popupRender={takeBackNoDoubleClick} />;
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
