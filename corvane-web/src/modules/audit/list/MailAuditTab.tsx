/*
 * Frames the mail approval list with a title, a switch between waiting and reviewed mails, and a
 * refresh button. The chosen status is kept here and picks the list to load. That list is shared
 * by the refresh button and the table below, so both work on the same items.
 */
import { Segmented } from 'antd';
import { IconButton, RefreshIcon } from 'corvane-component';
import type { MailAuditStatus } from 'corvane-request-routes';
import { useState } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { StandaloneModuleLayout, useTabTitle } from '#web/layout/index.ts';
import type { MailAuditTabProps } from '#web/modules/mail/index.ts';
import type { TabViewProps } from '#web/service/tabs/index.ts';
import { MailAuditList } from './MailAuditList.tsx';
import { useMailAuditList } from './useMailAuditList.ts';

/**
 * The section can get the focus from a script through its `tabIndex` of -1, and would then show an
 * outline around the whole page.
 */
const Page = styled.section`
  display: flex;
  flex-direction: column;
  height: 100%;
  background: ${({ theme }) => theme.colorBackgroundContainer};
  outline: none;
`;

const Header = styled.div`
  display: flex;
  flex: none;
  align-items: center;
  gap: 16px;
  height: 56px;
  padding: 0 16px 0 24px;

  h2 {
    margin: 0;
    font-size: ${({ theme }) => theme.fontSizeL};
    font-weight: 600;
  }
`;

/**
 * The order here is the order of the segments.
 */
const statuses = ['pending', 'resolved'] as const;

export function MailAuditTab({ tabProps }: TabViewProps<MailAuditTabProps>) {
  const { t } = useTranslation();
  const [status, setStatus] = useState<MailAuditStatus>('pending');
  const list = useMailAuditList(status);
  const title = t('shell.module.mailAudit');
  useTabTitle({ iconType: 'mail-audit', text: title });
  // The status as key mounts a new `MailAuditList` after a switch, so mails selected under one
  // status don't stay selected under the other. Refresh does nothing while there is no list yet.
  return (
    <StandaloneModuleLayout>
      <Page aria-label={title} tabIndex={-1}>
        <Header>
          <h2>{title}</h2>
          <Segmented
            aria-label={t('mail.audit.status')}
            value={status}
            options={statuses.map((value) => ({ value, label: t(`mail.audit.status.${value}`) }))}
            onChange={setStatus}
          />
          <IconButton
            size={28}
            title={t('misctext.refresh')}
            icon={<RefreshIcon size={16} />}
            style={{ marginInlineStart: 'auto' }}
            onClick={() => list?.reload()}
          />
        </Header>
        <MailAuditList key={status} status={status} list={list} accountId={tabProps.accountId} />
      </Page>
    </StandaloneModuleLayout>
  );
}
