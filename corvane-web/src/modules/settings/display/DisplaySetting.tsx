import { CorVaneButton, useReactiveValue } from 'corvane-component';
import { Banner } from '#web/components/index.ts';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AccountPageProps,
  ConfigurableSettingsPageV2,
  createAccountPage,
  keysOf,
  saveInParts,
} from '../frame/index.ts';
import {
  type DisplayData,
  readProfileDisplay,
  toUserSetting,
  useV2Display,
} from './displayData.ts';
import { useDisplayBlocks } from './useDisplayBlocks.tsx';

function DisplaySettingContent({ header }: AccountPageProps) {
  const { t } = useTranslation();
  const { globalConfigSDK, eventBus } = useCoreSDK();
  const { userSetting } = useReactiveValue(globalConfigSDK.getUserSettingRM()).value;
  const { result, settings, refetch, part } = useV2Display();
  const profile = readProfileDisplay(userSetting);
  // Only changed members are saved, so the defaults after a failed read overwrite nothing.
  const data = userSetting.email && result ? { ...profile, ...settings } : undefined;

  async function saveProfile(changes: Partial<DisplayData>) {
    const saved = await globalConfigSDK.updateUserSettingAsync(toUserSetting(changes));
    if (saved.isOk() && changes.priorDisplayNameRcpType) {
      eventBus.emit('MailDisplayNameShowModeChange', {});
    }
    return saved;
  }

  const retry = (
    <CorVaneButton size="small" onClick={() => refetch()}>
      {t('misctext.retry')}
    </CorVaneButton>
  );
  const notice = result?.isErr() && (
    <Banner
      role="alert"
      type="warning"
      style={{ marginBottom: 16 }}
      message={t('setting.display.partlyLoaded')}
      action={retry}
    />
  );

  return (
    <ConfigurableSettingsPageV2<DisplayData>
      header={header}
      config={{ titleI18nKey: 'setting.mailSettings.displaySetting', blocks: useDisplayBlocks() }}
      data={data}
      notice={notice}
      onSave={(changes) =>
        saveInParts(changes, [{ keys: keysOf(profile), save: saveProfile }, part])
      }
    />
  );
}

export const DisplaySetting = createAccountPage(
  'setting.mailSettings.displaySetting',
  DisplaySettingContent,
);
