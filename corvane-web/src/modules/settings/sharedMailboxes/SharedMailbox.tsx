import { CorVaneButton, LeftArrowLOutlinedIcon, useObservable } from 'corvane-component';
import { emailKey } from 'corvane-spec';
import { useState } from 'react';
import { Banner, ErrorMessage } from '#web/components/index.ts';
import { useAccountManagement, useAccounts } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { joinPermissions } from '../delegation/permissions.ts';
import {
  actionsColumn,
  SettingsDescription,
  SettingsEmpty,
  SettingsHint,
  SettingsLoadError,
  SettingsPage,
  SettingsTable,
  SettingsToolbar,
} from '../frame/index.ts';
import { formatGrantPermissions, type Grant, type SharedMailboxEntry } from './sharedMailboxes.ts';
import { getAccountScope, useSharedMailboxList } from './useSharedMailboxList.ts';

const knownSources = ['USER', 'ADMIN', 'DEPARTMENT', 'GROUP'] as const;

function SharedMailboxManagement({
  mailbox,
  onBack,
}: {
  mailbox: SharedMailboxEntry;
  onBack: () => void;
}) {
  const { t } = useTranslation();
  function describeSource({ source }: Grant) {
    const known = knownSources.find((one) => one === source);
    return known ? t(`setting.sharedMailbox.source.${known}`) : source;
  }
  const content = (
    <>
      <SettingsToolbar>
        <CorVaneButton autoFocus icon={<LeftArrowLOutlinedIcon size={16} />} onClick={onBack}>
          {t('setting.sharedMailbox.back')}
        </CorVaneButton>
      </SettingsToolbar>
      <SettingsDescription>
        {t('setting.sharedMailbox.manage.description', { email: mailbox.email })}
      </SettingsDescription>
      <SettingsTable
        rowKey={({ key }) => key}
        dataSource={mailbox.grants}
        columns={[
          {
            key: 'account',
            title: t('setting.accounts.account'),
            ellipsis: true,
            render: ({ email }) => email,
          },
          {
            key: 'source',
            title: t('setting.sharedMailbox.source'),
            width: 160,
            render: describeSource,
          },
          {
            key: 'permissions',
            title: t('setting.delegation.permissions'),
            render: (grant) => joinPermissions(formatGrantPermissions(grant, t), t),
          },
        ]}
      />
    </>
  );
  return <SettingsPage title={mailbox.name || mailbox.email} content={content} />;
}

const isLoginGrant = ({ relationships }: Grant) => relationships.includes('LOGIN');

function SharedMailboxContent({
  mailboxes,
  errors,
  loading,
  retry,
  onManage,
}: ReturnType<typeof useSharedMailboxList> & { onManage: (key: string) => void }) {
  const { t } = useTranslation();
  const { isMultiAccount, accounts, accountActions } = useAccountManagement();
  const openAddresses = new Set(accounts.map(({ email }) => emailKey(email)));
  const [error] = errors;
  if (error && mailboxes.length === 0) return <SettingsLoadError error={error} reload={retry} />;

  const renderMailbox = ({ name, email }: SharedMailboxEntry) => (
    <>
      {name || email}
      {name && <SettingsHint>{email}</SettingsHint>}
    </>
  );
  const describeRights = ({ grants }: SharedMailboxEntry) =>
    joinPermissions([...new Set(grants.flatMap((grant) => formatGrantPermissions(grant, t)))], t);
  return (
    <>
      <SettingsDescription>{t('setting.sharedMailbox.description')}</SettingsDescription>
      {error && (
        <Banner
          role="alert"
          type="warning"
          style={{ marginBottom: 12 }}
          message={
            <ErrorMessage
              message={t('setting.sharedMailbox.partlyFailed', { count: errors.length })}
              code={error.code}
              traceId={error.traceId}
              t={t}
            />
          }
          action={
            <CorVaneButton size="small" onClick={retry}>
              {t('misctext.retry')}
            </CorVaneButton>
          }
        />
      )}
      <SettingsTable
        rowKey={({ key }) => key}
        dataSource={mailboxes}
        loading={loading}
        emptyContent={<SettingsEmpty title={t('setting.sharedMailbox.empty')} />}
        columns={[
          { key: 'mailbox', title: t('setting.sharedMailbox.mailbox'), render: renderMailbox },
          {
            key: 'permissions',
            title: t('setting.delegation.permissions'),
            render: describeRights,
          },
          actionsColumn<SharedMailboxEntry>(t, 180, ({ key, email, grants }) => (
            <>
              {isMultiAccount && !openAddresses.has(email) && grants.some(isLoginGrant) && (
                <CorVaneButton type="link" onClick={() => accountActions.onAddAccount(email)}>
                  {t('pst.settings.open')}
                </CorVaneButton>
              )}
              <CorVaneButton type="link" onClick={() => onManage(key)}>
                {t('misctext.viewDetail')}
              </CorVaneButton>
            </>
          )),
        ]}
      />
    </>
  );
}

export function SharedMailbox() {
  const { t } = useTranslation();
  const { accountList, getAccountCoreSdk } = useAccounts();
  const accounts = useObservable(accountList);
  const sources = accounts?.isOk() ? accounts.value : undefined;
  const accountScopeError = accounts?.isErr() ? accounts.value : undefined;
  const list = useSharedMailboxList({ sources, accountScopeError, getAccountCoreSdk });

  const scope = getAccountScope(sources);
  const [choice, setChoice] = useState<{ scope: string; key: string }>();
  if (choice && choice.scope !== scope) setChoice(undefined);
  const chosen = list.mailboxes.find(({ key }) => key === choice?.key);
  if (chosen)
    return <SharedMailboxManagement mailbox={chosen} onBack={() => setChoice(undefined)} />;
  return (
    <SettingsPage
      title={t('setting.accountAndSecurity.sharedMailbox.title')}
      content={<SharedMailboxContent {...list} onManage={(key) => setChoice({ scope, key })} />}
    />
  );
}
