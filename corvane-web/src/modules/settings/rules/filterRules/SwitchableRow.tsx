/*
 * Joins a check box and the input it governs, both working on one `Switchable`. Either control
 * reports a whole new part: the box replaces `enabled`, the input replaces `value`, and the other
 * half is carried over, so switching off loses nothing.
 */
import { CorVaneCheckbox } from 'corvane-component';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import type { Switchable } from './formValues.ts';

const Row = styled.div`
  display: grid;
  grid-template-columns: 176px minmax(0, 1fr);
  align-items: start;
  gap: 8px;

  > label {
    justify-self: start;
    padding-block: 5px;
  }
`;

/** A check box that switches a part of the rule, and the control of that part's value. */
export function SwitchableRow<Value>({
  label,
  part,
  onChange,
  disabled = false,
  children,
}: {
  label: string;
  part: Switchable<Value>;
  onChange: (part: Switchable<Value>) => void;
  disabled?: boolean;
  /**
   * A function rather than elements, so the row can hand the input its bare value and disable it
   * while the box is clear or the whole row is disabled.
   */
  children: (input: {
    value: Value;
    onChange: (value: Value) => void;
    disabled: boolean;
  }) => ReactNode;
}) {
  return (
    <Row role="group" aria-label={label}>
      <CorVaneCheckbox
        checked={part.enabled}
        disabled={disabled}
        onChange={({ target }) => onChange({ ...part, enabled: target.checked })}
      >
        {label}
      </CorVaneCheckbox>
      <div>
        {children({
          value: part.value,
          onChange: (value) => onChange({ ...part, value }),
          disabled: disabled || !part.enabled,
        })}
      </div>
    </Row>
  );
}

export type ChangePart<Value> = (part: Switchable<Value>) => void;
