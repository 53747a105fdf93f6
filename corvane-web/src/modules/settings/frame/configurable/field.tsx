import type { ParseKeys, TFunction } from 'i18next';
import type { ReactNode } from 'react';
import {
  type OptionValue,
  SettingsInput,
  type SettingsOption,
  SettingsRadioGroup,
  SettingsSelect,
  SettingsSwitch,
} from '../controls.tsx';
import { SettingsFormItemV2, StandardFormItemWidth } from '../rows.tsx';

type Binding<Value> = { value: Value; onChange: (value: Value) => void; disabled: boolean };

export type FieldRender<Value> = { labelI18nKey?: ParseKeys; description?: ReactNode } & (
  | {
      /** A radio group for exactly two options, else a drop-down. */
      type: 'select';
      options: readonly SettingsOption<Value & OptionValue>[];
      /** Names a control whose row has no label. */
      ariaLabel?: string;
      testId?: string;
      width?: number;
    }
  | {
      type: 'input';
      parse: (text: string) => Value;
      format: (value: Value) => string;
      maxLength?: number;
    }
  | { type: 'custom'; render: (binding: Binding<Value>) => ReactNode }
);

export interface FieldDeclaration<Data, Value> {
  key: string;
  fromData: (data: Data) => Value;
  toChanges: (value: Value) => Partial<Data>;
  visible?: (data: Data) => boolean;
  render: FieldRender<Value>;
}

export interface BoundField {
  key: string;
  visible: boolean;
  /** Belongs to the row above, which has the label. */
  isUnlabelled?: boolean;
  render: (t: TFunction, isLast: boolean) => ReactNode;
}

export type Field<Data> = (
  data: Data,
  submitting: boolean,
  onDataChange: (changes: Partial<Data>) => void,
) => BoundField;

function renderControl<Value>(render: FieldRender<Value>, binding: Binding<Value>) {
  const { value, onChange, disabled } = binding;
  if (render.type === 'custom') return render.render(binding);
  if (render.type === 'input') {
    return (
      <SettingsInput
        style={{ maxWidth: StandardFormItemWidth }}
        maxLength={render.maxLength}
        disabled={disabled}
        value={render.format(value)}
        onChange={({ target }) => onChange(render.parse(target.value))}
      />
    );
  }
  const { options, width } = render;
  const choice = {
    options,
    value: options.find((option) => option.value === value)?.value,
    onChange,
    disabled,
    'aria-label': render.ariaLabel,
    'data-testid': render.testId,
  };
  return options.length === 2 ? (
    <SettingsRadioGroup<Value & OptionValue> {...choice} />
  ) : (
    <SettingsSelect<Value & OptionValue> {...choice} width={width} />
  );
}

export function field<Data, Value>(declaration: FieldDeclaration<Data, Value>): Field<Data> {
  const { key, fromData, toChanges, visible, render } = declaration;
  return (data, submitting, onDataChange) => ({
    key,
    visible: visible?.(data) ?? true,
    isUnlabelled: !render.labelI18nKey,
    render: (t, isLast) => (
      <SettingsFormItemV2
        key={key}
        label={render.labelI18nKey && t(render.labelI18nKey)}
        description={render.description}
        showDivider={!isLast}
      >
        {renderControl(render, {
          value: fromData(data),
          onChange: (value) => onDataChange(toChanges(value)),
          disabled: submitting,
        })}
      </SettingsFormItemV2>
    ),
  });
}

type FieldOptions<Data> = { description?: ReactNode; visible?: (data: Data) => boolean };

type BooleanKey<Data> = {
  [Key in keyof Data]-?: NonNullable<Data[Key]> extends boolean ? Key : never;
}[keyof Data] &
  string;

/** Shorthands for fields that edit one member of the page data. */
export function fieldsOf<Data>() {
  function member<Key extends keyof Data & string>(
    key: Key,
    render: FieldRender<Data[Key]>,
    visible?: (data: Data) => boolean,
  ) {
    return field<Data, Data[Key]>({
      key,
      visible,
      render,
      fromData: (data) => data[key],
      toChanges(value) {
        const changes: Partial<Data> = {};
        changes[key] = value;
        return changes;
      },
    });
  }

  return {
    member,
    select: <Key extends keyof Data & string>(
      key: Key,
      labelI18nKey: ParseKeys,
      options: readonly SettingsOption<Data[Key] & OptionValue>[],
      { description, visible }: FieldOptions<Data> = {},
    ) => member(key, { type: 'select', labelI18nKey, description, options }, visible),

    /** With `inverted`, the switch is on while the member is false. */
    toggle: (
      key: BooleanKey<Data>,
      labelI18nKey: ParseKeys,
      { description, visible, inverted = false }: FieldOptions<Data> & { inverted?: boolean } = {},
    ) =>
      field<Data, boolean>({
        key,
        visible,
        fromData: (data) => Boolean(data[key]) !== inverted,
        // `BooleanKey` guarantees the member's type, which a computed key loses.
        toChanges: (isOn) => ({ [key]: isOn !== inverted }) as Partial<Data>,
        render: {
          type: 'custom',
          labelI18nKey,
          description,
          render: ({ value, onChange, disabled }) => (
            <SettingsSwitch
              checked={value}
              disabled={disabled}
              onChange={(isOn) => onChange(isOn)}
            />
          ),
        },
      }),
  };
}
