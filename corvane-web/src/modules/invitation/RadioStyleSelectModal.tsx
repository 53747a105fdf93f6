/*
 * Asks the user in a dialog to pick one of several options. The choice stays in local state until
 * the OK button or a submit of the form passes it to onOk. The dialog is open whenever it is
 * rendered, so the caller has to remove it to close it.
 */
import { Radio } from 'antd';
import { useState } from 'react';
import { CorVaneModal, CorVaneRadio } from '#web/components/index.ts';

export interface RadioStyleSelectModalProps<Value> {
  /**
   * The tuple type demands at least one option, because the first is the default.
   */
  options: readonly [{ value: Value; label: string }, ...{ value: Value; label: string }[]];
  defaultValue?: Value;
  title?: string;
  description?: string;
  okText?: string;
  cancelText?: string;
  /** Enter in the options confirms only what can be undone. */
  isDestructive?: boolean;
  onOk: (value: Value) => void;
  onCancel: () => void;
}

export function RadioStyleSelectModal<Value extends string>({
  options,
  defaultValue = options[0].value,
  title,
  description,
  isDestructive,
  onOk,
  onCancel,
  ...buttonTexts
}: RadioStyleSelectModalProps<Value>) {
  // Only the first render uses the default; later changes of the props keep the user's choice.
  const [selected, setSelected] = useState(defaultValue);
  return (
    <CorVaneModal
      {...buttonTexts}
      open
      size="S"
      titleOption={title ? { title } : undefined}
      onOk={() => onOk(selected)}
      onCancel={onCancel}
    >
      {description && <p style={{ margin: '0 0 16px' }}>{description}</p>}
      <form
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and load a new page.
          event.preventDefault();
          onOk(selected);
        }}
      >
        <Radio.Group value={selected} onChange={({ target }) => setSelected(target.value)}>
          {options.map(({ value, label }) => (
            <CorVaneRadio key={value} value={value}>
              {label}
            </CorVaneRadio>
          ))}
        </Radio.Group>
        {!isDestructive && <button type="submit" hidden />}
      </form>
    </CorVaneModal>
  );
}
