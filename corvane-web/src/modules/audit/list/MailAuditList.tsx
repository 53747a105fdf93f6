/*
 * Shows the held or the reviewed mails as a table with checkboxes, and a footer that acts on the
 * selected ones. The pages come from the `list` prop, while the selection lives here and is
 * matched against the loaded items on each render. A decision from a row and one from the footer
 * both go through `operate`, with one mail or with several. More items are loaded by scrolling, by
 * a button, or by a retry after an error.
 */
import { CorVaneCheckbox, textEllipsisCss, useSelection } from 'corvane-component';
import type { MailAuditStatus } from 'corvane-request-routes';
import type { UIEvent } from 'react';
import { styled } from 'styled-components';
import {
  CentringWrapper,
  CorVaneButton,
  ErrorResult,
  Result,
  RetryNotice,
} from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { openMailAuditDetailTab } from '#web/modules/mail/index.ts';
import { TableLoading } from '../Loading.tsx';
import { MailAuditRow } from './MailAuditRow.tsx';
import type { useMailAuditList } from './useMailAuditList.ts';
import { useMailAuditOperations } from './useMailAuditOperations.ts';

/**
 * How near to the end, in pixels, scrolling starts to load more.
 */
const loadAheadPx = 400;

/**
 * The order of the keys is the order of the headings, and it has to match the cells in
 * `MailAuditRow`. Each key is also the last part of a translation key.
 */
const mailColumns = { subject: 'auto', sender: '11%', recipients: '13%', rule: '17%', sent: 80 };
/**
 * A key that is set again after the spread keeps its place, so `recipients` and `rule` get
 * narrower without moving. That makes room for the three columns at the end.
 */
const columnWidths = {
  pending: { ...mailColumns, actions: 160 },
  resolved: {
    ...mailColumns,
    recipients: '11%',
    rule: '13%',
    auditor: '10%',
    decided: 148,
    result: 96,
  },
};
type Column = keyof typeof columnWidths.pending | keyof typeof columnWidths.resolved;

/**
 * `min-height: 0` lets this part shrink below the height of its rows, so it scrolls and the footer
 * stays in view. The rule for children with a role keeps something like the loading mark below the
 * rows at its own height.
 */
const Scroller = styled.div`
  flex: 1;
  min-height: 0;
  overflow: auto;

  > [role] {
    height: auto;
  }
`;

/**
 * With the fixed layout the widths come from the heading row and not from the content, so long
 * texts are cut instead of widening a column. The checkbox column adds its paddings to its width:
 * 20 + 24 + 8 makes 52 pixels.
 */
const Table = styled.table`
  width: 100%;
  min-width: 880px;
  border-spacing: 0;
  table-layout: fixed;

  th,
  td {
    ${textEllipsisCss}
    height: 44px;
    padding: 0 8px;
    border-bottom: 1px solid ${({ theme }) => theme.colorBorderFourth};
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: 13px;
    text-align: start;
  }

  th {
    position: sticky;
    z-index: 1;
    top: 0;
    height: 36px;
    background: ${({ theme }) => theme.colorBackgroundSecondary};
    font-size: ${({ theme }) => theme.fontSizeS};
    font-weight: 500;
  }

  tr > :first-child {
    width: 20px;
    padding-inline-start: 24px;
    box-sizing: content-box;
  }

  tr > :first-child > * {
    display: flex;
  }

  .subject button {
    ${textEllipsisCss}
    display: block;
    max-width: 100%;
    color: ${({ theme }) => theme.colorTextPrimary};
    font-size: ${({ theme }) => theme.fontSizeM};
  }

  tbody tr {
    cursor: pointer;
  }

  tbody tr:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  tbody tr[data-selected='true'] {
    background: ${({ theme }) => theme.colorPrimary3};
  }
`;

const Footer = styled.div`
  display: flex;
  flex: none;
  align-items: center;
  gap: 20px;
  padding: 12px 24px;
  border-top: 1px solid ${({ theme }) => theme.colorBorderFourth};
  color: ${({ theme }) => theme.colorTextSecondary};
`;

export function MailAuditList({
  status,
  accountId,
  list,
}: {
  status: MailAuditStatus;
  /**
   * Handed on when a mail is opened, so that its tab belongs to the same account.
   */
  accountId: string | undefined;
  list: ReturnType<typeof useMailAuditList>;
}) {
  const { t } = useTranslation();
  const operate = useMailAuditOperations();
  const selection = useSelection<string>();
  // The hooks stand above this return, because their order must be the same on each render.
  if (!list) return <TableLoading />;

  const { items, isLoading, error } = list.value;
  // Without items, loading, failure and a truly empty list each fill the whole view. Once there
  // are items, loading and errors appear below the rows instead, and the rows stay.
  if (items.length === 0) {
    if (isLoading) return <TableLoading />;
    if (error) {
      return (
        <ErrorResult
          errorCode={error.code}
          errorMessage={error.message || undefined}
          traceId={error.traceId}
          reload={list.loadMore}
        />
      );
    }
    return (
      <CentringWrapper>
        <Result
          type="noContent"
          title={t(`mail.audit.empty.${status}`)}
          subTitle={t('mail.audit.empty.hint')}
        />
      </CentringWrapper>
    );
  }

  const ids = items.map(({ mailId }) => mailId);
  // The selection can still hold ids that have left the list. With `a`, `b` and `c` selected and
  // `a` gone, two mails are counted and acted on.
  const selectedMails = items.filter(({ mailId }) => selection.list.includes(mailId));
  const selectedIds = selectedMails.map(({ mailId }) => mailId);
  // There is at least one item here, so equal lengths can't mean that nothing is selected.
  const isAllSelected = selectedIds.length === ids.length;
  const operations =
    status === 'pending' ? (['approve', 'reject'] as const) : (['delete'] as const);

  function loadWhenNearEnd({ currentTarget: { scrollTop, scrollHeight, clientHeight } }: UIEvent) {
    // With a scroll height of 2000 and a view of 600, a position of 1100 leaves 300 pixels and
    // loads more, while 1000 leaves 400 and doesn't. After an error, scrolling does not try again;
    // the retry notice does.
    if (!error && scrollHeight - scrollTop - clientHeight < loadAheadPx) list?.loadMore();
  }

  // The button for more is needed when the rows don't fill the view, since no scroll event comes
  // then. A partly ticked heading checkbox selects the remaining loaded mails, and a fully ticked
  // one clears the selection.
  return (
    <>
      <Scroller onScroll={loadWhenNearEnd}>
        <Table>
          <thead>
            <tr>
              <th>
                <CorVaneCheckbox
                  aria-label={t('mail.list.select.all')}
                  checked={isAllSelected}
                  indeterminate={selectedIds.length > 0 && !isAllSelected}
                  onChange={() => (isAllSelected ? selection.removeAll() : selection.add(ids))}
                />
              </th>
              {Object.entries(columnWidths[status]).map(([column, width]) => (
                <th key={column} style={{ width }}>
                  {t(`mail.audit.column.${column as Column}`)}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {items.map((mail) => (
              <MailAuditRow
                key={mail.mailId}
                mail={mail}
                status={status}
                isSelected={selectedIds.includes(mail.mailId)}
                onToggle={() => selection.toggle(mail.mailId)}
                onOpen={() => openMailAuditDetailTab({ id: mail.mailId, accountId })}
                onDecide={(decision) => operate(decision, [mail])}
              />
            ))}
          </tbody>
        </Table>
        {isLoading && <TableLoading />}
        {error && <RetryNotice onRetry={list.loadMore} inset={24} />}
        {list.value.hasMore && !isLoading && !error && (
          <CorVaneButton style={{ display: 'flex', margin: '12px auto' }} onClick={list.loadMore}>
            {t('misctext.more')}
          </CorVaneButton>
        )}
      </Scroller>
      <Footer role="toolbar" aria-label={t('mail.list.select.actions')}>
        {operations.map((operation) => (
          <CorVaneButton
            key={operation}
            type="primary"
            danger={operation === 'reject'}
            disabled={selectedIds.length === 0}
            onClick={() => operate(operation, selectedMails)}
          >
            {t(operation === 'delete' ? 'misctext.delete' : `mail.audit.operation.${operation}`)}
          </CorVaneButton>
        ))}
        {selectedIds.length > 0 && t('mail.list.select.count', { count: selectedIds.length })}
      </Footer>
    </>
  );
}
