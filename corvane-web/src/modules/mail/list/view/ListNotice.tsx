import { styled } from 'styled-components';

/** A line above or below the rows of a list, with a button at its end. */
export const ListNotice = styled.div`
  display: flex;
  align-items: baseline;
  justify-content: space-between;
  gap: 12px;
  padding: 8px 16px;
  background: ${({ theme }) => theme.colorBackgroundSecondary};
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};
`;
