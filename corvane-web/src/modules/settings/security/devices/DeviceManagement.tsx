/*
 * Shows the account's devices in a table, where a device can be renamed or lose its trust, and
 * where all devices can be logged out at once. DeviceManagementContent reads the list through the
 * settings model, takes the two confirmed actions from useDeviceActions and keeps the device being
 * renamed in its own state. Each action awaits a settings SDK call and hands the result to a
 * feedback helper, whose truthy return lets the next step run: closing the dialog, showing success
 * or logging out.
 */
import { CorVaneButton } from 'corvane-component';
import type { Device } from 'corvane-request-routes';
import { useState } from 'react';
import {
  useApp,
  useCoreSDK,
  useFeatureSet,
  useFormatTime,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AccountPageProps,
  actionsColumn,
  createAccountPage,
  SettingsDescription,
  SettingsField,
  SettingsFormDialog,
  SettingsHint,
  SettingsInput,
  SettingsPage,
  SettingsTable,
  type SettingsTableColumn,
  SettingsTag,
  SettingsToolbar,
  useConfirmDialog,
  useSettingsFeedback,
} from '../../frame/index.ts';
import { useSettingsModel } from '../modelHooks.ts';

/**
 * An empty custom name falls back as well as a missing one, so a device whose custom name is '' is
 * shown by its deviceName.
 */
const nameOf = ({ deviceCustomName, deviceName }: Device) => deviceCustomName || deviceName;

function RenameDeviceDialog({ device, onClose }: { device: Device; onClose: () => void }) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { report } = useSettingsFeedback();
  // Only the custom name is put in the field. The deviceName is just the placeholder, so
  // submitting an untouched form doesn't store it as a custom name.
  const [name, setName] = useState(device.deviceCustomName ?? '');
  // The dialog closes only if report returns a truthy value, so after a failure the typed name is
  // still there to send again. Trimming turns a name made of spaces into an empty string.
  async function submit() {
    if (
      report(
        await settingsSDK.setDeviceCustomName({
          deviceId: device.deviceId,
          deviceCustomName: name.trim(),
        }),
      )
    )
      onClose();
  }
  return (
    <SettingsFormDialog
      title={t('setting.security.devices.rename')}
      onSubmit={submit}
      onCancel={onClose}
    >
      <SettingsField label={t('misctext.name')}>
        <SettingsInput
          autoFocus
          maxLength={60}
          placeholder={device.deviceName}
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
      </SettingsField>
    </SettingsFormDialog>
  );
}

function useDeviceActions() {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { enableLogoutWhenUntrustDevice } = useFeatureSet();
  const { logout } = useApp().settings;
  const { message } = useUserAgent();
  const { check } = useSettingsFeedback();
  const confirm = useConfirmDialog();

  const logOutAll = () =>
    confirm({
      title: t('settings.copy.account.devices.logOutAll.title'),
      content: t('setting.accountAndSecurity.deviceManagement.logOutAll.prompt'),
      okText: t('settings.copy.account.devices.logOutAll.confirm'),
      okButtonProps: { danger: true },
      // This client logs itself out only after the call has passed the check; on a failure the
      // current session goes on.
      async onOk() {
        // The service only revokes refresh tokens, which this client would notice much later.
        if (
          check(
            await settingsSDK.logoutAllDevices(),
            'setting.accountAndSecurity.deviceManagement.logOutAll.error',
          )
        )
          logout?.();
      },
    });

  const removeTrust = (device: Device) => {
    const name = nameOf(device);
    // The spread comes after the plain okText and so replaces it when
    // enableLogoutWhenUntrustDevice is on. When it is off, spreading the falsy value adds nothing,
    // and the dialog has no title of its own.
    return confirm({
      okText: t('setting.security.devices.removeTrust'),
      ...(enableLogoutWhenUntrustDevice && {
        title: t('settings.copy.account.devices.removeTrustAndLogOut.title', { name }),
        okText: t('settings.copy.account.devices.removeTrustAndLogOut.confirm'),
      }),
      content: t('setting.security.devices.removeTrust.prompt', { name }),
      async onOk() {
        const result = await settingsSDK.updateDeviceTrust({
          deviceId: device.deviceId,
          trust: false,
        });
        // A failed update ends here, so neither the success message nor the logout can follow it.
        if (!check(result, 'setting.security.devices.removeTrust.failed')) return;
        void message.success(t('setting.security.devices.removeTrust.success'));
        // Removing trust from another device leaves this session alone, even with the feature on.
        // Logout may be undefined, hence the optional call.
        if (device.isCurrent && enableLogoutWhenUntrustDevice) logout?.();
      },
    });
  };

  return { logOutAll, removeTrust };
}

function DeviceManagementContent(page: AccountPageProps) {
  const { t } = useTranslation();
  const { value, reload } = useSettingsModel(useCoreSDK().settingsSDK.getDeviceListRM());
  const { formatDateTime } = useFormatTime();
  const { logOutAll, removeTrust } = useDeviceActions();
  // Undefined means that no dialog is open. Closing unmounts the dialog, so the next opening takes
  // its starting name from the device chosen then.
  const [renamed, setRenamed] = useState<Device>();

  const columns: SettingsTableColumn<Device>[] = [
    {
      key: 'name',
      title: t('setting.security.devices.device'),
      render: (device) => (
        <>
          {nameOf(device)}
          {device.isCurrent && <SettingsTag>{t('setting.security.devices.current')}</SettingsTag>}
          <SettingsHint>{device.ip}</SettingsHint>
        </>
      ),
    },
    {
      key: 'lastLogin',
      title: t('setting.security.devices.lastLogin'),
      width: 180,
      render: ({ lastLoginTime }) => formatDateTime(lastLoginTime),
    },
    {
      key: 'trust',
      title: t('setting.table.status'),
      width: 120,
      render: ({ trust }) =>
        t(trust ? 'setting.security.devices.trusted' : 'setting.security.devices.untrusted'),
    },
    actionsColumn(t, 210, (device) => (
      <>
        {device.trust && (
          <CorVaneButton type="link" onClick={() => removeTrust(device)}>
            {t('setting.security.devices.removeTrust')}
          </CorVaneButton>
        )}
        <CorVaneButton type="link" onClick={() => setRenamed(device)}>
          {t('misctext.rename')}
        </CorVaneButton>
      </>
    )),
  ];

  const content = (
    <>
      <SettingsDescription>{t('setting.security.devices.description')}</SettingsDescription>
      <SettingsToolbar>
        <CorVaneButton onClick={logOutAll}>{t('setting.security.devices.logOutAll')}</CorVaneButton>
      </SettingsToolbar>
      <SettingsTable
        aria-label={page.title}
        rowKey={({ deviceId }) => deviceId}
        dataSource={value.devices}
        loading={value.isLoading}
        error={value.error}
        reload={reload}
        columns={columns}
      />
      {renamed && <RenameDeviceDialog device={renamed} onClose={() => setRenamed(undefined)} />}
    </>
  );
  return <SettingsPage {...page} content={content} />;
}

export const DeviceManagement = createAccountPage(
  'setting.accountAndSecurity.deviceManagement',
  DeviceManagementContent,
);
