import { textEllipsisCss } from 'corvane-component';
import { css, styled } from 'styled-components';

export const TableHeaderHeight = 36;

const narrowWidth = 680;

/**
 * A narrow table shows each row as an entry of a list: first its name, then the other cells with their
 * columns' titles, as many on a line as fit, and the buttons at the right end.
 */
const stackedRowsCss = css`
  @container (max-width: ${narrowWidth}px) {
    table,
    thead,
    tbody,
    tfoot {
      display: block;
    }

    [data-wide-only='true'] {
      display: none;
    }

    /* Screen readers still read the titles. */
    th:not([data-selection-cell], [data-selection-cell] + th) {
      position: absolute;
      overflow: hidden;
      width: 1px !important;
      height: 1px;
      padding: 0;
      clip-path: inset(50%);
    }

    tr:has(> [role='rowheader']) {
      display: flex;
      flex-wrap: wrap;
      align-items: start;
      gap: 0 16px;
      padding: 10px 12px;
      border-top: 1px solid ${({ theme }) => theme.colorLineLight};
      line-height: 24px;

      > td {
        height: auto;
        padding: 0;
        border: 0;
        text-align: start !important;
        white-space: normal;
      }

      > [role='rowheader'] {
        flex: 1 1 100%;

        &:has(+ [data-actions]:last-child) {
          flex-basis: auto;
        }
      }

      /* So that what follows the buttons stays beside them in all rows. */
      > [data-title]:has(+ [data-actions]:not(:last-child)) {
        flex-basis: 100%;
      }

      > [data-actions] {
        margin-block: -4px;
        margin-inline-start: auto;
      }

      > td:has([role='progressbar']) {
        flex: 1 1 200px;
      }

      > [data-title]:not(:empty, :has([role='progressbar']))::before {
        content: attr(data-title) / '';
        float: inline-start;
        margin-inline-end: 8px;
        color: ${({ theme }) => theme.colorTextTertiary};
        font-size: ${({ theme }) => theme.fontSizeS};
      }

      /* Beside controls, titles stand on the middle. */
      > [data-title]:has(:is(label, [role='switch'])) {
        display: flex;
        align-items: center;
      }
    }

    tr:has(> [data-selection-cell]) {
      display: flex;
      position: relative;
      padding-inline-start: 40px;

      > [data-selection-cell] {
        position: absolute;
        inset: 0 auto auto 12px;
        display: flex;
        align-items: center;
        width: auto;
        min-width: 0;
        height: 44px;
        padding: 0;
        background: none;
      }
    }

    thead > tr:has(> [data-selection-cell]) {
      background: ${({ theme }) => theme.colorBackgroundSecondary};

      > [data-selection-cell] {
        height: ${TableHeaderHeight}px;

        + th {
          padding: 0;
          line-height: ${TableHeaderHeight}px;
        }
      }
    }
  }
`;

export const TableFrame = styled.div`
  container-type: inline-size;
  position: relative;
  overflow-x: auto;
  border: 1px solid ${({ theme }) => theme.colorBorderFourth};
  border-radius: ${({ theme }) => theme.radiusPrimary};

  table {
    width: 100%;
    border-spacing: 0;
    table-layout: fixed;
  }

  th,
  td {
    box-sizing: border-box;
    padding: 0 12px;
    text-align: start;
  }

  th {
    ${textEllipsisCss}
    height: ${TableHeaderHeight}px;
    background: ${({ theme }) => theme.colorBackgroundSecondary};
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: ${({ theme }) => theme.fontSizeS};
    font-weight: 500;
  }

  tbody td {
    height: 48px;
    padding-block: 6px;
    border-top: 1px solid ${({ theme }) => theme.colorLineLight};
    overflow-wrap: anywhere;
  }

  /* On a text line, a lone control would sit off the row's centre. */
  td > label:only-child,
  td > [role='switch']:only-child {
    display: flex;
    width: fit-content;
  }

  td[data-ellipsis='true'] {
    ${textEllipsisCss}
  }

  [data-selection-cell] {
    width: 36px;
    min-width: 36px;
    padding-inline-end: 0;
    line-height: 0;

    + * {
      padding-inline-start: 4px;
    }
  }

  tr[data-row-kind='data']:hover,
  tr[data-selected='true'] {
    background: ${({ theme }) => theme.colorBackgroundHoverTertiary};
  }

  ${stackedRowsCss}
`;

/**
 * For a table that renders all its rows: where it has little room for the widths of its columns, each
 * gets what its content needs, and no name is cut off.
 */
export const FittingTableFrame = styled(TableFrame)`
  @container (${narrowWidth}px < width <= 800px) {
    table {
      table-layout: auto;
    }

    th,
    td {
      padding-inline: 8px;
    }

    th {
      padding-block: 4px;
      /* Over the column's own. */
      width: auto !important;
      white-space: normal;
    }

    tbody td {
      overflow-wrap: break-word;
    }

    td[data-ellipsis='true'],
    td [title]:not(button, button *) {
      white-space: normal;
    }

    td [title]:not(button, button *),
    td:first-child:not([data-selection-cell]),
    [data-selection-cell] + td {
      overflow-wrap: anywhere;
    }

    td:first-child:not([data-selection-cell]),
    [data-selection-cell] + td {
      min-width: 150px;
    }
  }
`;

export const TableStatus = styled.div`
  padding: 16px;
  color: ${({ theme }) => theme.colorTextTertiary};
  text-align: center;
`;

/** The link-style buttons of a row. */
export const SettingsRowActions = styled.div`
  display: flex;
  flex-wrap: wrap;
  justify-content: flex-end;
  margin-inline-end: -8px;
`;
