/*
 * Lays out one row of a settings page, with its label, its value and optional actions in three
 * columns. The row is a group named by its label, and useId keeps the ids of several rows apart.
 */
import { type ReactNode, useId } from 'react';
import { styled } from 'styled-components';

const Row = styled.div`
  display: grid;
  grid-template-columns: 140px minmax(0, 1fr) auto;
  align-items: baseline;
  gap: 16px;
  padding: 12px 0;
  border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
  line-height: 22px;
  overflow-wrap: anywhere;

  > :first-child {
    padding: 5px 0;
    color: ${({ theme }) => theme.colorTextSecondary};
  }
`;

export function SettingItem(props: { label: string; actions?: ReactNode; children: ReactNode }) {
  const id = useId();
  return (
    <Row role="group" aria-labelledby={id}>
      <div id={id}>{props.label}</div>
      <div>{props.children}</div>
      <div>{props.actions}</div>
    </Row>
  );
}
