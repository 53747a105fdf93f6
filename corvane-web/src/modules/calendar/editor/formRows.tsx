import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { fieldParts } from './composeViews.ts';

const { Row, Cell } = fieldParts;

const Label = styled(fieldParts.Label)`
  width: 88px;
`;

const Value = styled(fieldParts.Value)`
  flex-wrap: wrap;
  gap: 4px 8px;
  box-sizing: border-box;

  &[data-padded='true'] {
    padding: 4px 0;
  }
`;

export const Hint = styled.span`
  color: ${({ theme }) => theme.colorTextTertiary};
`;

/** Moves a borderless control back by its padding, so that its text lines up with the other rows. */
export const flushLeft = { marginLeft: -8 };

export function FormRow({
  label,
  actions,
  isPadded,
  children,
}: {
  label?: string;
  actions?: ReactNode;
  /** For controls with a frame, which may wrap. */
  isPadded?: boolean;
  children: ReactNode;
}) {
  return (
    <Row>
      <Label aria-hidden>{label}</Label>
      <Value data-padded={isPadded}>{children}</Value>
      {actions && <Cell>{actions}</Cell>}
    </Row>
  );
}
