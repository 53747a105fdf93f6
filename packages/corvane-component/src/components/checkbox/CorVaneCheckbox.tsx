import type { ComponentProps, ReactNode } from 'react';
import { styled } from 'styled-components';
import { focusRingCss } from '../styles/focusRing.ts';

const mark = (path: string) =>
  `url("data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 14 14' fill='none' stroke='white' stroke-width='2' stroke-linecap='round' stroke-linejoin='round'%3E%3Cpath d='${path}'/%3E%3C/svg%3E")`;

const Label = styled.label`
  display: inline-flex;
  align-items: center;
  gap: 8px;
  cursor: pointer;

  &:has(> input:disabled) {
    color: ${({ theme }) => theme.colorTextDisabled};
    cursor: not-allowed;
  }

  > input {
    ${focusRingCss}
    appearance: none;
    box-sizing: border-box;
    flex: none;
    width: 16px;
    height: 16px;
    margin: 0;
    border: 1px solid ${({ theme }) => theme.colorTextTertiary};
    border-radius: ${({ theme }) => theme.radiusTertiary};
    background: ${({ theme }) => theme.colorBackgroundContainer} center no-repeat;
    cursor: inherit;
  }

  > input:checked,
  > input:indeterminate {
    border-color: transparent;
    background-color: ${({ theme }) => theme.colorPrimary};
    background-image: ${mark('m3 7.500 2.700 2.500L11 4')};
  }

  > input:indeterminate {
    background-image: ${mark('M3.500 7h7')};
  }

  &:hover > input:enabled {
    border-color: ${({ theme }) => theme.colorPrimary};
  }

  > input:disabled {
    opacity: 0.4;
  }

  /* High contrast takes the colours away that the tick lies on. */
  @media (forced-colors: active) {
    > input {
      appearance: auto;
    }
  }
`;

export interface CorVaneCheckboxProps extends Omit<ComponentProps<'input'>, 'type' | 'ref'> {
  indeterminate?: boolean;
}

/** A native check box with its label; cheap enough for list rows. */
export function CorVaneCheckbox({
  indeterminate = false,
  children,
  className,
  style,
  ...input
}: CorVaneCheckboxProps) {
  return (
    <Label className={className} style={style}>
      <input
        readOnly={!input.onChange}
        {...input}
        type="checkbox"
        ref={(element) => {
          if (element) element.indeterminate = indeterminate;
        }}
      />
      {children !== undefined && <span>{children}</span>}
    </Label>
  );
}

const Group = styled.div`
  display: flex;
  flex-wrap: wrap;
  gap: 8px 16px;
`;

export interface CorVaneCheckboxGroupProps<Value> {
  options: readonly { label: ReactNode; value: Value; disabled?: boolean }[];
  value: readonly Value[];
  /** Receives all checked values, in the order of the options. */
  onChange: (checked: Value[]) => void;
  className?: string;
}

export function CorVaneCheckboxGroup<Value extends string | number>({
  options,
  value,
  onChange,
  className,
}: CorVaneCheckboxGroupProps<Value>) {
  const toggle = (toggled: Value) =>
    onChange(
      options
        .map((option) => option.value)
        .filter((candidate) => value.includes(candidate) !== (candidate === toggled)),
    );
  return (
    <Group role="group" className={className}>
      {options.map((option) => (
        <CorVaneCheckbox
          key={option.value}
          checked={value.includes(option.value)}
          disabled={option.disabled}
          onChange={() => toggle(option.value)}
        >
          {option.label}
        </CorVaneCheckbox>
      ))}
    </Group>
  );
}
