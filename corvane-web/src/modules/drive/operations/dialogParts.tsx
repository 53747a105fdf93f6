import type { ReactNode } from 'react';
import { styled } from 'styled-components';

export const Fields = styled.div`
  display: grid;
  grid-template-columns: minmax(0, 1fr);
  align-content: start;
  gap: 12px;

  > label {
    display: grid;
    grid-template-columns: minmax(0, 1fr);
    gap: 4px;
  }
`;

const Line = styled.div`
  display: flex;
  justify-content: space-between;
  gap: 16px;

  > :last-child {
    color: ${({ theme }) => theme.colorTextSecondary};
  }
`;

export function LabeledData({ label, value }: { label: ReactNode; value: ReactNode }) {
  return (
    <Line>
      <span>{label}</span>
      <span>{value}</span>
    </Line>
  );
}
