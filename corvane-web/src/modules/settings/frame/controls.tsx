import {
  ConfigProvider,
  Input,
  type InputProps,
  type InputRef,
  Radio,
  type SwitchProps,
} from 'antd';
import { twoLinesCss } from 'corvane-component';
import { type ComponentProps, type ReactNode, type RefAttributes, useContext } from 'react';
import { styled } from 'styled-components';
import { CorVaneRadio, CorVaneSwitch, Select } from '#web/components/index.ts';
import { useSavedChoice } from '#web/hooks/index.ts';
import { ControlLabelContext, StandardFormItemWidth } from './rows.tsx';

export type OptionValue = string | number | boolean;

export type SettingsOption<Value> = { label: string; value: Value; disabled?: boolean };

interface ChoiceProps<Value> {
  options: readonly SettingsOption<Value>[];
  value: Value | undefined;
  onChange: (value: Value) => void;
  disabled?: boolean;
  /** Only needed outside a labelled row or field. */
  'aria-label'?: string;
  'data-testid'?: string;
}

/** The row's label names a control unless the control has a name of its own. */
function useLabel(ownLabel?: string) {
  const attributes = useContext(ControlLabelContext);
  return ownLabel ? { ...attributes, 'aria-labelledby': undefined } : attributes;
}

const SearchableOptionCount = 12;

const OptionLabel = styled.span`
  ${twoLinesCss}
`;
const renderOptionLabel = ({ label }: { label?: ReactNode }) => <OptionLabel>{label}</OptionLabel>;

/** With a number as its width, it becomes wider where its value needs that. */
export function SettingsSelect<Value extends OptionValue>({
  options,
  value,
  onChange,
  width = StandardFormItemWidth,
  ...others
}: ChoiceProps<Value> & {
  width?: number | string;
  placeholder?: string;
  loading?: boolean;
  autoFocus?: boolean;
}) {
  // The control library takes no boolean values, so options go by their position.
  const selected = options.findIndex((option) => option.value === value);
  const isLong = options.length > SearchableOptionCount;
  return (
    <Select<number>
      {...useLabel(others['aria-label'])}
      {...others}
      style={
        typeof width === 'number'
          ? { width: 'fit-content', minWidth: `min(${width}px, 100%)`, maxWidth: '100%' }
          : { width }
      }
      labelRender={renderOptionLabel}
      optionRender={renderOptionLabel}
      virtual={options.length > 100}
      showSearch={isLong && { optionFilterProp: 'label' }}
      options={options.map((option, index) => ({ ...option, value: index }))}
      value={selected < 0 ? undefined : selected}
      onChange={(index) => options[index] && onChange(options[index].value)}
    />
  );
}

const Radios = styled(Radio.Group)<{ $isVertical: boolean }>`
  && {
    display: flex;
    flex-flow: ${({ $isVertical }) => ($isVertical ? 'column' : 'row wrap')};
    gap: 8px 16px;
    padding: 5px 0;
  }
`;

export function SettingsRadioGroup<Value extends OptionValue>({
  options,
  onChange,
  vertical = false,
  ...others
}: ChoiceProps<Value> & { vertical?: boolean }) {
  return (
    <Radios
      {...useLabel(others['aria-label'])}
      {...others}
      $isVertical={vertical}
      onChange={({ target }) => onChange(target.value)}
    >
      {options.map(({ label, value, disabled }) => (
        <CorVaneRadio key={String(value)} value={value} disabled={disabled}>
          {label}
        </CorVaneRadio>
      ))}
    </Radios>
  );
}

export function SettingsSwitch(props: SwitchProps & { 'aria-label'?: string }) {
  return (
    <CorVaneSwitch {...useLabel(props['aria-label'])} style={{ justifySelf: 'start' }} {...props} />
  );
}

/** Saves each change at once. */
export function SettingsSavingSwitch({
  checked,
  onSave,
  ...others
}: Omit<ComponentProps<typeof SettingsSwitch>, 'onChange'> & {
  checked: boolean;
  onSave: (isOn: boolean) => Promise<unknown>;
}) {
  const [isOn, change] = useSavedChoice(checked, onSave);
  return <SettingsSwitch {...others} checked={isOn} onChange={change} />;
}

export function SettingsInput({ type, ...props }: InputProps & RefAttributes<InputRef>) {
  const label = useLabel(props['aria-label']);
  const shared = { ...label, status: label['aria-invalid'] ? 'error' : undefined } as const;
  return type === 'password' ? (
    <Input.Password autoComplete="off" {...shared} {...props} />
  ) : (
    <Input autoComplete="off" type={type} {...shared} {...props} />
  );
}

export function SettingsTextArea(props: ComponentProps<typeof Input.TextArea>) {
  return <Input.TextArea rows={4} {...useLabel(props['aria-label'])} {...props} />;
}

const Group = styled.fieldset`
  display: grid;
  justify-items: start;
  gap: 8px;
  min-width: 0;
  margin: 0;
  padding: 5px 0;
  border: 0;
`;

/** Gives the row's label to a set of check boxes or other controls. */
export function SettingsControlGroup(props: ComponentProps<'fieldset'>) {
  const { 'aria-invalid': _, ...label } = useLabel(props['aria-label']);
  return <Group {...label} {...props} />;
}

const Fieldset = styled.fieldset`
  display: contents;
`;

/** Disables all controls inside, as a form does while it saves. */
export function SettingsFieldset({
  disabled,
  children,
}: {
  disabled: boolean;
  children: ReactNode;
}) {
  return (
    <Fieldset disabled={disabled} role="none">
      <ConfigProvider componentDisabled={disabled}>{children}</ConfigProvider>
    </Fieldset>
  );
}
