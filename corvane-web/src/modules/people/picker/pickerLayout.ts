/*
 * Holds the row height and the styled boxes that make up the picker's columns. `Columns` fixes the
 * outer height, and the `minmax(0, …)` tracks let the content shrink to it, where a plain `1fr`
 * would grow with a long list.
 */
import { styled } from 'styled-components';

export const pickerRowHeight = 32;

/** The framed columns of a picker dialog. */
export const Columns = styled.div`
  display: grid;
  grid-template-rows: minmax(0, 1fr);
  height: min(440px, 100vh - 240px);
  min-height: 160px;
  overflow: hidden;
  border: 1px solid ${({ theme }) => theme.colorLineLight};
  border-radius: ${({ theme }) => theme.radiusPrimary};

  > * + * {
    border-left: 1px solid ${({ theme }) => theme.colorLineLight};
  }
`;

/**
 * Scrolls as a whole, unlike `ListColumn`, which leaves scrolling to its content so that the
 * header stays in place.
 */
export const TreeColumn = styled.div`
  overflow-y: auto;
  padding: 8px;
`;

/**
 * The first row is 40px high to match the line height of `ColumnHeader`; change both together.
 */
export const ListColumn = styled.section`
  display: grid;
  grid-template: 40px minmax(0, 1fr) / minmax(0, 1fr);
`;

export const ColumnHeader = styled.div`
  overflow: hidden;
  padding: 0 16px;
  font-weight: 500;
  line-height: 40px;
  text-overflow: ellipsis;
  white-space: nowrap;

  .desc {
    color: ${({ theme }) => theme.colorTextSecondary};
    font-weight: 400;
  }
`;

export const ColumnHint = styled.div`
  display: grid;
  place-content: center;
  justify-items: center;
  gap: 12px;
  box-sizing: border-box;
  height: 100%;
  padding: 0 24px 40px;
  color: ${({ theme }) => theme.colorTextSecondary};
  text-align: center;
  overflow-wrap: anywhere;
`;
