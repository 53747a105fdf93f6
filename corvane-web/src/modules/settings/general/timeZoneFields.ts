/*
 * Supplies the time zone page with its data, its zone options and the fields for the second zone,
 * and converts the edited data back into the shape that is saved. Data stays undefined until the
 * settings it needs are loaded. A second zone counts as enabled when one is stored; there is no
 * separate flag on the reading side, so the enabled flag and the zone agree until the user edits
 * them.
 */
import type { SafeTimeZoneInfo } from 'corvane-utils';
import { useMemo } from 'react';
import {
  createSettingsV2Hook,
  type ExtraTimeZoneSetting,
  useExtraTimeZone,
  useTimeZoneList,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { describeTimeZone } from '#web/service/timeZone/index.ts';
import { type Field, field, fieldsOf, type SettingsOption } from '../frame/index.ts';

export interface TimeZoneData {
  timeZone: string;
  extraTimeZoneEnable: boolean;
  extraTimeZone?: string;
  extraTimeZoneDesc?: string;
  disableTimeZoneChangeReminder?: boolean;
}

const MaxZoneNameLength = 254;

export function useTimeZoneSettingData({ timeZone }: SafeTimeZoneInfo): TimeZoneData | undefined {
  const extraTimeZone = useExtraTimeZone()?.timeZone;
  // An empty label becomes undefined, the same form that the label field's parse gives for empty
  // text, so the two do not differ as values.
  const extraTimeZoneDesc = useUserSetting('extraTimeZoneDesc') || undefined;
  // The email serves as the sign that the user settings are there: without it the stored label and
  // zone can't be told from unset ones. The hook sits in the condition itself and therefore still
  // runs on each render.
  if (!useUserSetting('email')) return undefined;
  const extraTimeZoneEnable = extraTimeZone !== undefined;
  return { timeZone, extraTimeZoneEnable, extraTimeZone, extraTimeZoneDesc };
}

const useReminderSetting = createSettingsV2Hook(['disableTimeZoneChangeReminder']);

export function useEditableTimeZoneSettingData(
  zone: SafeTimeZoneInfo,
  hasReminderSetting: boolean,
): TimeZoneData | undefined {
  const data = useTimeZoneSettingData(zone);
  // Where the reminder isn't offered its setting is not requested, and the page need not wait for
  // it.
  const { settings, isInitialLoading } = useReminderSetting({ skip: !hasReminderSetting });
  if (!data || isInitialLoading) return undefined;
  return { ...data, ...settings };
}

/** The zones on offer, and the account's own where the list lacks them. */
export function useTimeZoneOptions(data: TimeZoneData | undefined): SettingsOption<string>[] {
  const { t } = useTranslation();
  const ids = useTimeZoneList();
  const { timeZone, extraTimeZone } = data ?? {};
  // The set removes duplicates and keeps the order of the list: with ids A and B, main zone B and
  // second zone C, the options are A, B, C. Missing zones are dropped by the flatMap. The
  // dependencies are the two ids and not data, which is a new object on each render.
  return useMemo(
    () =>
      [...new Set([...ids, timeZone, extraTimeZone])].flatMap((value) =>
        value ? { value, label: describeTimeZone(value, t) } : [],
      ),
    [ids, timeZone, extraTimeZone, t],
  );
}

export function useExtraTimeZoneFields(options: SettingsOption<string>[]): Field<TimeZoneData>[] {
  const { t } = useTranslation();
  const { select, member } = fieldsOf<TimeZoneData>();
  const visible = (data: TimeZoneData) => data.extraTimeZoneEnable;
  return [
    select('extraTimeZoneEnable', 'setting.time.zone.extra.field', [
      { label: t('misctext.show'), value: true },
      { label: t('misctext.hide'), value: false },
    ]),
    field<TimeZoneData, string>({
      key: 'extraTimeZone',
      // Before a second zone is chosen the select shows the main zone. This only affects the
      // display; the edited data keeps undefined, and toSharedTimeZoneChanges applies the same
      // fallback on saving.
      fromData: (data) => data.extraTimeZone ?? data.timeZone,
      toChanges: (extraTimeZone) => ({ extraTimeZone }),
      visible,
      render: { type: 'select', options, ariaLabel: t('setting.time.zone.extra.field') },
    }),
    member(
      'extraTimeZoneDesc',
      {
        type: 'input',
        labelI18nKey: 'setting.time.zone.extra.zone.name',
        maxLength: MaxZoneNameLength,
        parse: (text) => text || undefined,
        format: (name) => name ?? '',
      },
      visible,
    ),
  ];
}

/**
 * Showing a second zone without picking one under Asia/Tokyo yields extraTimeZoneId Asia/Tokyo, as
 * the select displayed. When it is hidden, the flag goes out alone, even if edited still holds a
 * zone and a label.
 */
export function toSharedTimeZoneChanges(edited: TimeZoneData): ExtraTimeZoneSetting {
  const { timeZone, extraTimeZoneEnable, extraTimeZone = timeZone, extraTimeZoneDesc } = edited;
  return extraTimeZoneEnable
    ? { extraTimeZoneEnable, extraTimeZoneId: extraTimeZone, extraTimeZoneDesc }
    : { extraTimeZoneEnable };
}
