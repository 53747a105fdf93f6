import { useReactiveValue } from 'corvane-component';
import type { MailSDK } from 'corvane-core-sdk';
import type { DeliveryStatusEntry } from 'corvane-request-routes';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import {
  ErrorResult,
  ListLoading,
  ListReachEndPlaceHolder,
  Result,
  RetryNotice,
} from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { formatServiceTime } from '#web/utils/index.ts';
import { LinkButton } from '../../shared/LinkButton.ts';
import { MailTime } from '../header/MailTime.tsx';
import { SecondaryText } from '../paneLayout.ts';
import { RecipientCell, RecipientTable } from '../RecipientTable.tsx';

export type SendStatusModel = ReturnType<MailSDK['getMailSendStatusRM']>;

export const InlineRow = styled.div`
  display: flex;
  align-items: center;
  gap: 8px;
  min-width: 0;
`;

export function MailSendStatusModalContent({
  sendStatusRM,
  renderRecordStatus,
  recipientColumnHeader,
}: {
  sendStatusRM: SendStatusModel;
  renderRecordStatus: (record: DeliveryStatusEntry) => ReactNode;
  recipientColumnHeader?: ReactNode;
}) {
  const { t } = useTranslation();
  const { entries, isLoading, error, hasMore } = useReactiveValue(sendStatusRM).value;
  const isEmpty = entries.length === 0;
  const loadMore = () => void sendStatusRM.loadMore();
  return (
    <>
      <RecipientTable>
        <thead>
          <tr>
            <th style={{ width: '44%' }}>
              {recipientColumnHeader ?? t('mailsession.status.detail.recipient')}
            </th>
            <th>{t('mailsession.status.detail.status')}</th>
            <th style={{ width: 176 }}>{t('mailsession.status.detail.time')}</th>
          </tr>
        </thead>
        <tbody>
          {entries.map((record) => (
            <tr key={record.recipient.email}>
              <RecipientCell
                name={record.recipient.displayName}
                email={record.recipient.email}
                isGroup={record.recipient.type === 'group'}
              />
              <td>
                <InlineRow>{renderRecordStatus(record)}</InlineRow>
              </td>
              <td>
                <SecondaryText>
                  {record.actionTimestamp ? (
                    <MailTime timestamp={record.actionTimestamp} />
                  ) : (
                    formatServiceTime(record.actionDisplayTime)
                  )}
                </SecondaryText>
              </td>
            </tr>
          ))}
        </tbody>
      </RecipientTable>
      {isLoading && isEmpty && <ListLoading rows={3} rowHeight={52} />}
      {isEmpty && !isLoading && !error && (
        <Result
          noImage
          type="noContent"
          style={{ marginTop: 48 }}
          subTitle={t('mail.poststatus.empty')}
        />
      )}
      {error && !isEmpty && <RetryNotice onRetry={loadMore} inset={8} />}
      {error && isEmpty && (
        <ErrorResult
          noImage
          style={{ height: 'auto', marginTop: 32 }}
          errorCode={error.code}
          errorMessage={error.message}
          traceId={error.traceId}
          reload={loadMore}
        />
      )}
      {hasMore && !isEmpty && !error && (
        <ListReachEndPlaceHolder>
          <LinkButton onClick={loadMore}>{t('mail.poststatus.more')}</LinkButton>
        </ListReachEndPlaceHolder>
      )}
    </>
  );
}
