import { CorVaneCheckbox } from 'corvane-component';
import type { SettingsSDK } from 'corvane-core-sdk';
import { MailNavType } from 'corvane-interface';
import { Fragment } from 'react';
import { styled } from 'styled-components';
import { SpinLoading } from '#web/components/index.ts';
import { useCoreSDK, useFeatureSet, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { NavTitle, useNavigation } from '#web/modules/mail/index.ts';
import {
  type AccountPageProps,
  ConfigurableSettingsPageV2,
  fieldsOf,
  MultiAccountSettings,
  SettingsControlGroup,
  SettingsLoadError,
  SettingsPage,
  saveInParts,
} from '../frame/index.ts';
import { type FolderNotifyItem, useMailFolderNotifyList } from './useMailFolderNotifyList.ts';

interface NotificationData {
  mailNotifyEnabled: boolean;
  /** Sorted, so that equal choices compare as equal. */
  mutedFolderIds: readonly string[];
  disableCalendarNotification: boolean;
}

/** The window has one list of reminders, which follows the account that hosts the settings. */
interface Host {
  accountId: string;
  settingsSDK: SettingsSDK;
}

const Separator = styled.span`
  color: ${({ theme }) => theme.colorTextTertiary};
`;

function FolderLabel({ id, relativeName }: FolderNotifyItem) {
  if (!relativeName) return <NavTitle navType={MailNavType.Folder} navId={id} />;
  return relativeName.map((name, depth) => (
    <Fragment key={relativeName.slice(0, depth + 1).join('/')}>
      {depth > 0 && <Separator> / </Separator>}
      {name}
    </Fragment>
  ));
}

function NotificationSettingForm({
  header,
  host,
  folders,
}: AccountPageProps & { host: Host; folders: FolderNotifyItem[] }) {
  const { t } = useTranslation();
  const { accountId, globalConfigSDK } = useCoreSDK();
  const { showCalendarNotificationInSetting, disableCalendarNotification = false } =
    useFeatureSet();
  const data: NotificationData = {
    mailNotifyEnabled: useUserSetting('mailNotifyEnabled') ?? true,
    mutedFolderIds: folders.flatMap(({ id, notify }) => (notify ? [] : id)).sort(),
    disableCalendarNotification,
  };

  const { toggle, member } = fieldsOf<NotificationData>();
  const folderChoice = member(
    'mutedFolderIds',
    {
      type: 'custom',
      labelI18nKey: 'setting.notifications.folders',
      render: ({ value: muted, onChange }) => (
        <SettingsControlGroup>
          {folders.map((folder) => (
            <CorVaneCheckbox
              key={folder.id}
              checked={!muted.includes(folder.id)}
              onChange={({ target }) =>
                onChange(
                  target.checked
                    ? muted.filter((id) => id !== folder.id)
                    : [...muted, folder.id].sort(),
                )
              }
            >
              <FolderLabel {...folder} />
            </CorVaneCheckbox>
          ))}
        </SettingsControlGroup>
      ),
    },
    ({ mailNotifyEnabled }) => mailNotifyEnabled,
  );
  const fields = [
    toggle('mailNotifyEnabled', 'setting.notifications.mail', {
      description: t('setting.notifications.mail.description'),
    }),
    folderChoice,
    toggle('disableCalendarNotification', 'setting.notifications.calendar', {
      description: t('setting.notifications.calendar.description'),
      inverted: true,
      visible: () => Boolean(showCalendarNotificationInSetting) && accountId === host.accountId,
    }),
  ];

  return (
    <ConfigurableSettingsPageV2
      header={header}
      data={data}
      config={{
        titleI18nKey: 'setting.generalSetting.notifications',
        blocks: [{ key: 'notifications', fields }],
      }}
      onSave={(changes) =>
        saveInParts<NotificationData>(changes, [
          {
            keys: ['mailNotifyEnabled', 'mutedFolderIds'],
            save: globalConfigSDK.updateUserSettingAsync,
          },
          { keys: ['disableCalendarNotification'], save: host.settingsSDK.settingsV2.update },
        ])
      }
    />
  );
}

function NotificationSettingContent(props: AccountPageProps & { host: Host }) {
  const { mailSDK } = useCoreSDK();
  const { error } = useNavigation().navigationData;
  const folders = useMailFolderNotifyList();
  const isLoaded = Boolean(useUserSetting('email')) && folders.length > 0;
  if (isLoaded) return <NotificationSettingForm {...props} folders={folders} />;
  const content = error ? (
    <SettingsLoadError
      error={error}
      reload={() => mailSDK.getNavigationRM().reloadFolderAndTag()}
    />
  ) : (
    <SpinLoading size="large" />
  );
  return <SettingsPage title={props.title} header={props.header} content={content} contentFlex />;
}

export function NotificationSetting() {
  const { t } = useTranslation();
  const host = useCoreSDK();
  const title = t('setting.generalSetting.notifications');
  return (
    <MultiAccountSettings
      title={title}
      render={({ accountSwitcher }) => (
        <NotificationSettingContent title={title} header={accountSwitcher} host={host} />
      )}
    />
  );
}
