/*
 * Builds the display page from two sources, the user settings and a second set read by its own
 * hook, merged so that the second wins for a shared key. The page has no data until the user
 * settings hold an email and the read has a result, good or failed. Changes to either source go
 * through the same save function.
 */
import { CorVaneButton } from 'corvane-component';
import { Banner } from '#web/components/index.ts';
import { useCoreSDK, useUserSettings } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AccountPageProps,
  ConfigurableSettingsPageV2,
  createAccountPage,
  useSaveSettings,
} from '../frame/index.ts';
import { completeDisplay, type DisplayData, useV2Display } from './displayData.ts';
import { useDisplayBlocks } from './useDisplayBlocks.tsx';

function DisplaySettingContent({ header }: AccountPageProps) {
  const { t } = useTranslation();
  const { eventBus } = useCoreSDK();
  const userSettings = useUserSettings();
  const { result, settings, refetch } = useV2Display();
  const saveSettings = useSaveSettings();
  // Only changed members are saved, so the defaults after a failed read overwrite nothing.
  const data =
    userSettings.email && result ? { ...completeDisplay(userSettings), ...settings } : undefined;

  async function save(changes: Partial<DisplayData>) {
    const saved = await saveSettings(changes);
    // The choices are the strings '1' and '0', which are both truthy, so this tests whether the
    // setting is among the changes and not which value it has.
    if (changes.priorDisplayNameRcpType) eventBus.emit('MailDisplayNameShowModeChange', {});
    return saved;
  }

  const retry = (
    <CorVaneButton size="small" onClick={() => refetch()}>
      {t('misctext.retry')}
    </CorVaneButton>
  );
  // A failed read doesn't block the page: the form is shown with this banner, and its button reads
  // the second set again.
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
      onSave={save}
    />
  );
}

export const DisplaySetting = createAccountPage(
  'setting.mailSettings.displaySetting',
  DisplaySettingContent,
);
