import type { ReactNode } from 'react';
import { styled } from 'styled-components';

const Row = styled.span`
  display: inline-flex;
  align-items: center;
  gap: 4px;
`;

export function ToolLabel({ name, icon }: { name: string; icon?: ReactNode }) {
  return (
    <Row>
      {icon}
      {name}
    </Row>
  );
}
