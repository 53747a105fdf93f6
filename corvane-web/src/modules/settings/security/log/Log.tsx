/*
 * Shows the account's logs as tabs, with one table for each kind of log. The report version in the
 * feature set picks one of three tab lists, whose entries pair a label key with a table component
 * that fetches its own rows. LogContent turns the chosen list into tab items, and a hidden panel
 * is destroyed, so a table is mounted anew when its tab is opened again.
 */
import { Tabs } from 'antd';
import type { ComponentType } from 'react';
import { styled } from 'styled-components';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type AccountPageProps, createAccountPage, SettingsPage } from '../../frame/index.ts';
import { HistoryLoginTable, MailDeleteTable, MailInTable, MailOutTable } from './listTables.tsx';
import {
  MailDeletedReportTable,
  MailReceivedReportTable,
  MailSentReportTable,
  MailTransactionLogTable,
  OperationLogTable,
  UserLoginReportTable,
} from './reportTables.tsx';

const tabLabels = {
  UserLogin: 'setting.accountAndSecurity.logQuery.logonLog',
  MailReceived: 'setting.accountAndSecurity.logQuery.inboxItems',
  MailSent: 'setting.accountAndSecurity.logQuery.sentItems',
  MailDeleted: 'setting.accountAndSecurity.logQuery.deleteItems',
  MailTransaction: 'setting.accountAndSecurity.logQuery.mail',
  Operation: 'setting.accountAndSecurity.logQuery.operation',
} as const;

type LogTabs = [key: keyof typeof tabLabels, Table: ComponentType][];

const LogV1: LogTabs = [
  ['UserLogin', HistoryLoginTable],
  ['MailReceived', MailInTable],
  ['MailSent', MailOutTable],
  ['MailDeleted', MailDeleteTable],
];

const LogV2: LogTabs = [
  ['UserLogin', UserLoginReportTable],
  ['MailReceived', MailReceivedReportTable],
  ['MailSent', MailSentReportTable],
  ['MailDeleted', MailDeletedReportTable],
];

/**
 * One mail tab stands in for the separate received, sent and deleted tabs of the other two lists.
 */
const LogV3: LogTabs = [
  ['UserLogin', UserLoginReportTable],
  ['MailTransaction', MailTransactionLogTable],
  ['Operation', OperationLogTable],
];

/**
 * The panel is out of the flow, so a long table can't stretch the page and scrolls inside it
 * instead. The second rule passes the full height down under either holder class name.
 */
const FillingTabs = styled(Tabs)`
  flex: 1;

  [role='tabpanel'] {
    position: absolute;
    inset: 0;
  }

  .ant-tabs-content-holder > *,
  .ant-tabs-body-holder > * {
    height: 100%;
  }
`;

const Panel = styled.div`
  display: flex;
  flex-direction: column;
  height: 100%;
`;

function LogContent(page: AccountPageProps) {
  const { t } = useTranslation();
  const version = useFeatureSet().settingsUserReportVersion;
  // Any value other than 'v3' or 'v2', undefined included, gets the LogV1 tabs.
  const tabs = version === 'v3' ? LogV3 : version === 'v2' ? LogV2 : LogV1;
  const items = tabs.map(([key, Table]) => ({
    key,
    label: t(tabLabels[key]),
    children: (
      <Panel>
        <Table />
      </Panel>
    ),
  }));
  return (
    <SettingsPage {...page} contentFlex content={<FillingTabs destroyOnHidden items={items} />} />
  );
}

export const Log = createAccountPage('setting.accountAndSecurity.logQuery', LogContent);
