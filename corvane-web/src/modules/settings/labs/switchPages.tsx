/*
 * Builds settings pages that hold a single switch, all through the same page component. Two of
 * them take the switch from the feature set, while the table tools page adapts a locally stored
 * flag to the same shape of an enable value and a toggle function. Whatever the toggle returns is
 * handed to the shared feedback check.
 */
import { ok } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';
import {
  LocalStateKey,
  type UserToggle,
  useCoreSDK,
  useFeatureSet,
  useLocalState,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LogType, UserTrackingId } from '#web/service/tracking/index.ts';
import {
  SettingsFormItemV2,
  SettingsPage,
  SettingsSwitch,
  useSettingsFeedback,
} from '../frame/index.ts';

function SwitchPage({
  titleKey,
  descriptionKey,
  feature,
}: {
  titleKey: ParseKeys;
  descriptionKey: ParseKeys;
  feature: UserToggle | undefined;
}) {
  const { t } = useTranslation();
  const { check } = useSettingsFeedback();
  // An undefined feature makes the row undefined too, and the page then has a title but no switch.
  const row = feature && (
    <SettingsFormItemV2 label={t(titleKey)} description={t(descriptionKey)} showDivider={false}>
      <SettingsSwitch checked={feature.enable} onChange={(isOn) => check(feature.toggle(isOn))} />
    </SettingsFormItemV2>
  );
  return <SettingsPage title={t(titleKey)} content={row} />;
}

export function EditorV2Setting() {
  return (
    <SwitchPage
      titleKey="setting.editorV2.title"
      descriptionKey="setting.editorV2.description"
      feature={useFeatureSet().editorV2}
    />
  );
}

export function MailBodyRendererV2Setting() {
  return (
    <SwitchPage
      titleKey="setting.mailBodyRendererV2.title"
      descriptionKey="setting.mailBodyRendererV2.description"
      feature={useFeatureSet().mailBodyRendererV2}
    />
  );
}

export function MailTableToolsSetting() {
  const { logSDK } = useCoreSDK();
  const disabled = useLocalState(LocalStateKey.MailTableToolsDisabled);
  function toggle(enabled: boolean) {
    // The stored flag says disabled, so it is inverted both here and when read: switching on
    // stores false, and false shows as on.
    disabled.setValue(!enabled);
    const logKey = UserTrackingId.MailTableTools.Switch;
    logSDK.record({ logKey, logType: LogType.Click, c1: JSON.stringify({ enabled }) });
    // Gives check the same kind of result that it gets from the feature toggles.
    return ok();
  }
  return (
    <SwitchPage
      titleKey="mail.tableSelection.tools"
      descriptionKey="mail.tableSelection.settingDescription"
      feature={{ enable: !disabled.value, toggle }}
    />
  );
}
