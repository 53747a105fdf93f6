import { CorVaneButton, useRunningFn } from 'corvane-component';
import { ClientPasswordOnOffSettings, SecurityOperationTypes } from 'corvane-interface';
import type { ClientPasswordEntry } from 'corvane-request-routes';
import { type ReactNode, useState } from 'react';
import {
  useCoreSDK,
  useFeatureSet,
  useFormatTime,
  useGlobalEnv,
  useIsDelegatedAccess,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  actionsColumn,
  SettingsBlockTitleV2,
  SettingsDescription,
  SettingsFormItemV2,
  SettingsLoadError,
  SettingsLoading,
  SettingsSwitch,
  SettingsTable,
  type SettingsTableColumn,
  SettingsToolbar,
  useSettingsFeedback,
} from '../../frame/index.ts';
import {
  useAccountSecurityInfo,
  useClientPasswordList,
  useClientPasswordListV2,
} from '../modelHooks.ts';
import { useVerifyBeforeSensitiveOperation } from '../verification/index.ts';
import {
  AddClientPasswordModal,
  type NewClientPassword,
  useEditClientPasswordModal,
} from './clientPasswordModals.tsx';
import { neverExpires } from './expiry.ts';

type ClientPasswordProps = { hideSwitch?: boolean; subTitle?: ReactNode };

function PasswordList({
  list: { value, reload },
  enableV2,
}: {
  list: ReturnType<typeof useClientPasswordList>;
  enableV2: boolean;
}) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { check, report, confirm } = useSettingsFeedback();
  const { formatDate } = useFormatTime();
  const { verifyOperation, modalPlaceholder } = useVerifyBeforeSensitiveOperation();
  const { editClientPassword, modal } = useEditClientPasswordModal();
  const [isAdding, setIsAdding] = useState(false);

  async function startAdding() {
    if ((await verifyOperation(SecurityOperationTypes.AddClientPassword)).isSuccess)
      setIsAdding(true);
  }
  async function add(password: NewClientPassword) {
    const result = await (password.version === 'v2'
      ? settingsSDK.addClientPasswordV2(password)
      : settingsSDK.addClientPassword(password));
    if (report(result)) setIsAdding(false);
  }
  async function remove({ id, description }: ClientPasswordEntry) {
    if (
      !(await confirm(
        t('setting.security.clientPassword.delete.confirm', { description }),
        t('misctext.delete'),
      ))
    )
      return;
    check(
      await (enableV2
        ? settingsSDK.removeClientPasswordV2(id)
        : settingsSDK.removeClientPassword(id)),
      'misctext.deleteFailure',
    );
  }

  const expiryColumn: SettingsTableColumn<ClientPasswordEntry> = {
    key: 'expires',
    title: t('setting.security.expires'),
    width: 150,
    render: ({ expireTime = '' }) =>
      neverExpires(expireTime)
        ? t('settings.copy.account.appPasswords.neverExpires')
        : formatDate(expireTime),
  };
  const columns: SettingsTableColumn<ClientPasswordEntry>[] = [
    {
      key: 'description',
      title: t('setting.security.description'),
      ellipsis: true,
      render: ({ description }) => description,
    },
    {
      key: 'created',
      title: t('setting.security.created'),
      width: 150,
      render: ({ createTime }) => formatDate(createTime),
    },
    ...(enableV2 ? [expiryColumn] : []),
    actionsColumn(t, 190, (entry) => (
      <>
        {enableV2 && (
          <CorVaneButton type="link" onClick={() => editClientPassword(entry)}>
            {t('misctext.edit')}
          </CorVaneButton>
        )}
        <CorVaneButton type="link" danger onClick={() => remove(entry)}>
          {t('misctext.delete')}
        </CorVaneButton>
      </>
    )),
  ];

  return (
    <>
      <SettingsToolbar>
        <CorVaneButton disabled={value.isLoading || Boolean(value.error)} onClick={startAdding}>
          {t('setting.security.clientPassword.add')}
        </CorVaneButton>
      </SettingsToolbar>
      <SettingsTable
        aria-label={t('setting.accountAndSecurity.securityInfo.clientSecurityManagement')}
        rowKey={({ id }) => id}
        dataSource={value.passwords}
        loading={value.isLoading}
        error={value.error}
        reload={reload}
        columns={columns}
      />
      {isAdding && (
        <AddClientPasswordModal
          enableV2={enableV2}
          onSubmit={add}
          onCancel={() => setIsAdding(false)}
        />
      )}
      {modalPlaceholder}
      {modal}
    </>
  );
}

const PasswordListV1 = () => <PasswordList list={useClientPasswordList()} enableV2={false} />;
const PasswordListV2 = () => <PasswordList list={useClientPasswordListV2()} enableV2 />;

function ClientPasswordManagement({ hideSwitch, subTitle }: ClientPasswordProps) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { enableClientPasswordV2 } = useFeatureSet();
  const { check } = useSettingsFeedback();
  const { value: info, reload } = useAccountSecurityInfo();
  const { verifyOperation, modalPlaceholder } = useVerifyBeforeSensitiveOperation();
  const [isSwitching, save] = useRunningFn(async (enabled: boolean) =>
    check(await settingsSDK.updateClientPasswordEnabledStatus({ enabled })),
  );

  async function toggle(enabled: boolean) {
    if (enabled || (await verifyOperation(SecurityOperationTypes.CloseClientPassword)).isSuccess)
      await save(enabled);
  }

  if (info.isLoading) return <SettingsLoading rows={2} />;
  if (info.error) return <SettingsLoadError error={info.error} reload={reload} />;
  const isOn = info.clientPasswordStatus !== ClientPasswordOnOffSettings.Disabled;
  const isEnforced = info.clientPasswordStatus === ClientPasswordOnOffSettings.ForceEnabled;
  return (
    <>
      {subTitle}
      {!hideSwitch && (
        <SettingsFormItemV2
          showDivider={false}
          label={t('setting.security.clientPassword.switch')}
          description={t(
            isEnforced
              ? 'setting.security.enforced'
              : 'setting.security.clientPassword.switch.description',
          )}
        >
          <SettingsSwitch
            checked={isOn}
            disabled={isEnforced}
            loading={isSwitching}
            onChange={toggle}
          />
        </SettingsFormItemV2>
      )}
      {(isOn || hideSwitch) && (enableClientPasswordV2 ? <PasswordListV2 /> : <PasswordListV1 />)}
      {modalPlaceholder}
    </>
  );
}

/** The passwords with which other mail programs sign in. */
export function ClientPassword(props: ClientPasswordProps) {
  const { t } = useTranslation();
  const { isDelegatedAccess } = useIsDelegatedAccess();
  if (!useGlobalEnv('booleanConfigV2')?.clientPasswordEnable) return null;
  return (
    <>
      <SettingsBlockTitleV2>
        {t('setting.accountAndSecurity.securityInfo.clientSecurityManagement')}
      </SettingsBlockTitleV2>
      {isDelegatedAccess ? (
        <SettingsDescription>
          {t('setting.accountAndSecurity.securityInfo.clientPassword.delegatedNotice')}
        </SettingsDescription>
      ) : (
        <ClientPasswordManagement {...props} />
      )}
    </>
  );
}
