import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { fieldParts } from './composeViews.ts';

const { Cell } = fieldParts;

/** The first column is as wide as the longest label. */
export const FormFields = styled(fieldParts.Fields)`
  display: grid;
  /* The least width is 88px and the padding of a row. */
  grid-template-columns: minmax(104px, max-content) minmax(0, 1fr);
  column-gap: 8px;

  > * {
    grid-column: 1 / -1;
  }
`;

const Row = styled(fieldParts.Row)`
  display: grid;
  grid-template-columns: subgrid;
`;

const Label = styled(fieldParts.Label)`
  max-width: 148px;
  padding-inline-end: 8px;
`;

const Content = styled.div`
  display: flex;
  align-items: flex-start;
  gap: 8px;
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
      <Content>
        <Value data-padded={isPadded}>{children}</Value>
        {actions && <Cell>{actions}</Cell>}
      </Content>
    </Row>
  );
}
