import { Spin } from 'antd';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { Hint } from './LoginFrame.tsx';

const Status = styled.div`
  display: flex;
  gap: 12px;
  margin-top: 32px;
  font-weight: 500;

  ${Hint} {
    font-weight: 400;
  }

  .ant-spin {
    flex: none;
    margin-top: 2px;
  }
`;

/** Says what goes on, or what is waited for. */
export function BusyStatus({ children, hint }: { children: ReactNode; hint?: ReactNode }) {
  return (
    <Status role="status">
      <Spin size="small" />
      <div>
        {children}
        {hint && <Hint>{hint}</Hint>}
      </div>
    </Status>
  );
}
