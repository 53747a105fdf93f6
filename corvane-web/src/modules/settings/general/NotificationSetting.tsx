import { CorVaneCheckbox } from 'corvane-component';
import { Fragment } from 'react';
import { styled } from 'styled-components';
import { SpinLoading } from '#web/components/index.ts';
import {
  useAccountManagement,
  useCoreSDK,
  useFeatureSet,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useNavigation } from '#web/modules/mail/index.ts';
import {
  type AccountPageProps,
  ConfigurableSettingsPageV2,
  createAccountPage,
  fieldsOf,
  SettingsControlGroup,
  SettingsLoadError,
  SettingsPage,
  useSaveSettings,
} from '../frame/index.ts';
import { type FolderNotifyItem, useMailFolderNotifyList } from './useMailFolderNotifyList.ts';

interface NotificationData {
  mailNotifyEnabled: boolean;
  /** Sorted, so that equal choices compare as equal. */
  mutedFolderIds: readonly string[];
  disableCalendarNotification: boolean;
}

const Separator = styled.span`
  color: ${({ theme }) => theme.colorTextTertiary};
`;

function FolderLabel({ relativeName }: FolderNotifyItem) {
  return relativeName.map((name, depth) => (
    <Fragment key={relativeName.slice(0, depth + 1).join('/')}>
      {depth > 0 && <Separator> / </Separator>}
      {name}
    </Fragment>
  ));
}

function NotificationSettingForm({
  header,
  folders,
}: AccountPageProps & { folders: FolderNotifyItem[] }) {
  const { t } = useTranslation();
  const { accountId } = useCoreSDK();
  const { primaryAccountId } = useAccountManagement();
  const { showCalendarNotificationInSetting, disableCalendarNotification = false } =
    useFeatureSet();
  const data: NotificationData = {
    mailNotifyEnabled: useUserSetting('mailNotifyEnabled'),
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
      // The window has one list of reminders, which follows the primary account.
      visible: () => Boolean(showCalendarNotificationInSetting) && accountId === primaryAccountId,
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
      onSave={useSaveSettings()}
    />
  );
}

function NotificationSettingContent(props: AccountPageProps) {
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

export const NotificationSetting = createAccountPage(
  'setting.generalSetting.notifications',
  NotificationSettingContent,
);
