/*
 * Draws a checkbox as a styled box beside a real input that is present but invisible. The input
 * keeps the keyboard and focus behaviour, and the label around both makes a click on the box reach
 * it. The parent owns the state: Checkbox passes the new value to `onChange` and shows whatever
 * `checked` comes back.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { css, styled } from 'styled-components';
import { theme } from '../theme/theme.ts';
import { getCheckboxStateStyle } from './stateStyles.ts';

interface StateProps {
  $checked: boolean;
  $disabled: boolean;
  $indeterminate: boolean;
}

const tick = css`
  &::after {
    content: '';
    position: absolute;
    left: 4px;
    top: 1px;
    width: 4px;
    height: 8px;
    border: solid #fff;
    border-width: 0 2px 2px 0;
    rotate: 45deg;
  }
`;

/**
 * The tick is left out when indeterminate, as the state style then uses the same `::after` for its
 * bar.
 */
export const CheckboxInner = styled.span<StateProps>`
  position: relative;
  flex: none;
  box-sizing: border-box;
  width: 16px;
  height: 16px;
  border: 1px solid ${theme.secondaryText};
  border-radius: 3px;
  ${({ $checked, $indeterminate }) => $checked && !$indeterminate && tick}
  ${({ $checked, $disabled, $indeterminate }) =>
    getCheckboxStateStyle({
      checked: $checked,
      disabled: $disabled,
      indeterminate: $indeterminate,
      theme,
    })}
`;

/**
 * `input:focus-visible + span` needs the box to be the element right after the input.
 */
const Label = styled.label`
  display: inline-flex;
  align-items: center;
  gap: 8px;
  color: ${theme.text};
  font-size: 14px;
  cursor: pointer;

  &:has(:disabled) {
    color: ${theme.disabledText};
    cursor: not-allowed;
  }

  input {
    position: absolute;
    width: 1px;
    height: 1px;
    margin: 0;
    opacity: 0;
  }

  input:focus-visible + span {
    outline: 2px solid ${theme.primaryColor};
    outline-offset: 2px;
  }
`;

export function Checkbox({
  checked = false,
  disabled = false,
  indeterminate = false,
  onChange,
  children,
}: {
  checked?: boolean;
  disabled?: boolean;
  /** Some of what the checkbox stands for is checked. */
  indeterminate?: boolean;
  onChange?: (checked: boolean) => void;
  children?: ReactNode;
}) {
  const input = useRef<HTMLInputElement>(null);
  // `indeterminate` is a DOM property without an HTML attribute. The effect has no dependency list
  // because a click makes the browser clear the property, so it is set again after each render.
  useEffect(() => {
    if (input.current) input.current.indeterminate = indeterminate;
  });
  return (
    <Label>
      <input
        ref={input}
        type="checkbox"
        checked={checked}
        disabled={disabled}
        onChange={(event) => onChange?.(event.target.checked)}
      />
      <CheckboxInner $checked={checked} $disabled={disabled} $indeterminate={indeterminate} />
      {children}
    </Label>
  );
}
