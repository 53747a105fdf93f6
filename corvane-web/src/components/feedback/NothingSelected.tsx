import type { ReactNode } from 'react';
import { styled } from 'styled-components';

const Area = styled.div`
  display: grid;
  place-content: center;
  justify-items: center;
  gap: 12px;
  height: 100%;
  color: ${({ theme }) => theme.colorTextTertiary};
  /* A click there leaves the focus in a text that is being written. */
  user-select: none;
`;

const Disc = styled.div`
  display: grid;
  place-items: center;
  width: 72px;
  height: 72px;
  border-radius: 50%;
  background: ${({ theme }) => theme.colorBackgroundSecondary};
  color: ${({ theme }) => theme.colorTextDisabled};
`;

/** A detail pane while nothing is open in it. The icon is 32 px wide. */
export function NothingSelected(props: { icon: ReactNode; children: ReactNode }) {
  return (
    <Area>
      <Disc>{props.icon}</Disc>
      {props.children}
    </Area>
  );
}
