/*
 * Shows the spam settings of an account on a configurable settings page. The fields are described
 * by a config built with the current translation, and their values come from a reactive model of
 * the SDK. On saving, the page hands over its changes, which are laid over freshly fetched
 * settings and sent as a whole.
 */
import { useReactiveValue } from 'corvane-component';
import type { AntiSpamSettings } from 'corvane-core-sdk';
import { AntiSpamLevel, SpamAction } from 'corvane-interface';
import type { TFunction } from 'i18next';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AccountPageProps,
  ConfigurableSettingsPageV2,
  createAccountPage,
  fieldsOf,
  type SettingsPageConfig,
  toSaveResult,
} from '../frame/index.ts';

function createAntiSpamConfig(t: TFunction): SettingsPageConfig<AntiSpamSettings> {
  const { select, toggle } = fieldsOf<AntiSpamSettings>();
  // `as const` keeps the names literal, so that each one can index `AntiSpamLevel` and complete a
  // translation key.
  const levels = (['Low', 'Medium', 'High', 'Strict'] as const).map((name) => ({
    value: AntiSpamLevel[name],
    label: t(`setting.antiSpam.level.${name}`),
  }));
  const fields = [
    select('antiSpamLevel', 'setting.antiSpam.level', levels, {
      description: t('setting.antiSpam.level.description'),
    }),
    select('spamAction', 'setting.antiSpam.action', [
      { value: SpamAction.KeepInSpamBox, label: t('setting.antiSpam.action.keep') },
      { value: SpamAction.Delete, label: t('setting.antiSpam.action.delete') },
    ]),
    toggle('reportSpamOfLastDay', 'setting.antiSpam.report', {
      description: t('setting.antiSpam.report.description'),
    }),
  ];
  return { titleI18nKey: 'settings.copy.mail.mail042001', blocks: [{ key: 'antiSpam', fields }] };
}

function AntiSpamSettingContent({ header }: AccountPageProps) {
  const { t } = useTranslation();
  const model = useCoreSDK().settingsSDK.getAntiSpamSettingsRM();
  const { antiSpamSettings, isLoading, error } = useReactiveValue(model).value;
  return (
    <ConfigurableSettingsPageV2
      header={header}
      config={createAntiSpamConfig(t)}
      // Until a load succeeds, the model holds defaults that must not be saved.
      data={isLoading || error ? undefined : antiSpamSettings}
      error={error}
      reload={() => model.reload()}
      onSave={async (changes) => {
        // Saving replaces all of them, and another computer may have changed some.
        const stored = await model.fetchStored();
        // Without the stored settings there is nothing to complete the changes with, so the save
        // ends here and writes nothing.
        if (stored.isErr()) return toSaveResult(stored);
        const { antiSpamSettings: latest } = stored.value;
        // The changes come last and win. If Medium and Delete are stored and the user changed just
        // the level to High, High and Delete are sent.
        return toSaveResult(await model.setAntiSpam({ ...latest, ...changes }));
      }}
    />
  );
}

export const AntiSpamSetting = createAccountPage(
  'settings.copy.mail.mail042001',
  AntiSpamSettingContent,
);
