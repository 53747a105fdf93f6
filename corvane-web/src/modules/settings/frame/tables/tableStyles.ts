import { textEllipsisCss } from 'corvane-component';
import { styled } from 'styled-components';
import { narrowTableCss } from '#web/components/index.ts';

export const TableHeaderHeight = 36;

export const TableFrame = styled.div`
  ${narrowTableCss(680)}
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
`;

/**
 * For a table that renders all its rows: where it is too narrow for the widths of its columns, each
 * gets what its content needs, and no name is cut off.
 */
export const FittingTableFrame = styled(TableFrame)`
  @container (max-width: 800px) {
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
