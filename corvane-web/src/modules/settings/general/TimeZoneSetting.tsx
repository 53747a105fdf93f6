/*
 * Shows the time zone page in one of three forms, chosen by the feature set: an editable main
 * zone, a fixed main zone with an editable second zone, or a plain row that names the fixed zone.
 * The two forms with fields build a config, fill it with data from the time zone hooks and pass
 * the edited result to a save callback. Both use toSharedTimeZoneChanges for the second zone, so
 * the rule for hiding it is the same in each.
 */
import type { SafeTimeZoneInfo } from 'corvane-utils';
import { useCoreSDK, useFeatureSet, useTimeZone, useUpdateTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { describeTimeZone } from '#web/service/timeZone/index.ts';
import {
  type AccountPageProps,
  ConfigurableSettingsPageV2,
  createAccountPage,
  type Field,
  fieldsOf,
  SettingsFormItemV2,
  SettingsPage,
  saveInParts,
  toSaveResult,
} from '../frame/index.ts';
import {
  type TimeZoneData,
  toSharedTimeZoneChanges,
  useEditableTimeZoneSettingData,
  useExtraTimeZoneFields,
  useTimeZoneOptions,
  useTimeZoneSettingData,
} from './timeZoneFields.ts';

const { select, toggle, member } = fieldsOf<TimeZoneData>();

const createConfig = (fields: Field<TimeZoneData>[]) =>
  ({ titleI18nKey: 'settings.time.zone.title', blocks: [{ key: 'timeZone', fields }] }) as const;

function EditableTimeZoneSetting({
  hasReminderSetting,
  header,
}: AccountPageProps & { hasReminderSetting: boolean }) {
  const { t } = useTranslation();
  const { settingsV2 } = useCoreSDK().settingsSDK;
  const { updateTimeZone } = useUpdateTimeZone();
  const data = useEditableTimeZoneSettingData(useTimeZone(), hasReminderSetting);
  const options = useTimeZoneOptions(data);
  // The spread calls a hook, so this array has to be built on each render and not inside a
  // condition. The reminder is stored as a disable flag while its field asks the positive
  // question, hence inverted: switching the field off stores true.
  const config = createConfig([
    select('timeZone', 'setting.time.zone.current.field', options, {
      description: t('setting.time.zone.current.description'),
    }),
    ...useExtraTimeZoneFields(options),
    toggle('disableTimeZoneChangeReminder', 'setting.time.zone.reminder.field', {
      inverted: true,
      description: t('setting.time.zone.reminder.description'),
      visible: () => hasReminderSetting,
    }),
  ]);

  // The zone payload is built from edited and not from changes, so altering just the label still
  // sends the main zone and the second zone along with it.
  function save(changes: Partial<TimeZoneData>, edited: TimeZoneData) {
    const saveZone = () =>
      updateTimeZone({
        timeZoneId: edited.timeZone,
        extraTimeZoneSetting: toSharedTimeZoneChanges(edited),
      });
    // The four zone keys point at one function object, since a single updateTimeZone call carries
    // the main and the second zone together. The reminder goes through settingsV2 instead. A new
    // key in TimeZoneData needs an entry here, or the lookup gives undefined for it.
    const saves = {
      timeZone: saveZone,
      extraTimeZoneEnable: saveZone,
      extraTimeZone: saveZone,
      extraTimeZoneDesc: saveZone,
      disableTimeZoneChangeReminder: settingsV2.update,
    };
    return saveInParts(changes, (key) => saves[key]);
  }
  return <ConfigurableSettingsPageV2 header={header} config={config} data={data} onSave={save} />;
}

type FixedZonePageProps = AccountPageProps & { zone: SafeTimeZoneInfo };

function RuntimeTimeZoneSetting({ zone, header }: FixedZonePageProps) {
  const { t } = useTranslation();
  const { updateExtraTimeZone } = useUpdateTimeZone();
  const data = useTimeZoneSettingData(zone);
  const config = createConfig([
    member('timeZone', {
      type: 'custom',
      labelI18nKey: 'setting.time.zone.current.field',
      render: () => describeTimeZone(zone.timeZone, t),
    }),
    ...useExtraTimeZoneFields(useTimeZoneOptions(data)),
  ]);
  // The fixed main zone is not sent as a change of its own. It still has to be part of the edited
  // data, because toSharedTimeZoneChanges falls back to it when no second zone was picked.
  return (
    <ConfigurableSettingsPageV2
      header={header}
      config={config}
      data={data}
      onSave={async (_changes, edited) =>
        toSaveResult(await updateExtraTimeZone(toSharedTimeZoneChanges(edited)))
      }
    />
  );
}

function ReadonlyTimeZoneSetting({ zone, ...page }: FixedZonePageProps) {
  const { t } = useTranslation();
  const row = (
    <SettingsFormItemV2 label={t('setting.time.zone.current.field')} showDivider={false}>
      {describeTimeZone(zone.timeZone, t)}
    </SettingsFormItemV2>
  );
  return <SettingsPage {...page} content={row} />;
}

/** An edition may fix the main zone; the second zone matters only to the calendar. */
function TimeZoneSettingContent(page: AccountPageProps) {
  const features = useFeatureSet();
  const { forceMainTimeZone: zone, enableTimeZoneChangeReminderSetting = false } = features;
  if (!zone) {
    return (
      <EditableTimeZoneSetting {...page} hasReminderSetting={enableTimeZoneChangeReminderSetting} />
    );
  }
  // Without a calendar entrance the second zone has no use, so the page shrinks to a row with
  // nothing to save. Each form is a component of its own, which lets it call different hooks
  // without breaking their order when the features change.
  const Page = features.disableCalendarEntrance ? ReadonlyTimeZoneSetting : RuntimeTimeZoneSetting;
  return <Page {...page} zone={zone} />;
}

export const TimeZoneSetting = createAccountPage(
  'settings.time.zone.title',
  TimeZoneSettingContent,
);
