/*
 * Lets the user choose between all mail and mail older than a given age, and previews the
 * resulting cutoff date. The component is controlled: each edit goes out through onChange as a
 * complete range, and the preview is worked out anew from value and the current time.
 */
import { InputNumber } from 'antd';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsField,
  SettingsInline,
  SettingsRadioGroup,
  SettingsSelect,
} from '../frame/index.ts';
import {
  calculateMailExportEndTimeExclusive,
  type ExportTimeRange,
  getTaskEndTimeDisplay,
  isSupportedTime,
  timeUnits,
} from './exportTimeRange.ts';

/**
 * The starting point whenever "older than" is chosen. An amount entered before switching to "all"
 * is not remembered.
 */
const lastYear: ExportTimeRange = { type: 'olderThan', amount: 1, unit: 'year' };

export function TimeRangeField({
  value,
  onChange,
}: {
  value: ExportTimeRange;
  onChange: (range: ExportTimeRange) => void;
}) {
  const { t } = useTranslation();
  const relative = value.type === 'olderThan' ? value : undefined;
  // An emptied amount field is stored as NaN, which makes this end NaN too, and the input shows
  // NaN as blank again.
  const end = relative && calculateMailExportEndTimeExclusive({ now: Date.now(), ...relative });
  // Stays falsy for an end that isSupportedTime refuses, and the field then shows the error in
  // place of the cutoff. That covers a blank amount as well as 100 years, which reaches back
  // before 1970.
  const date =
    end && isSupportedTime(end) && getTaskEndTimeDisplay({ endTimeExclusive: end })?.date;
  return (
    <SettingsField
      label={t('setting.exportImport.export.list.timeRange')}
      description={date && t('setting.exportImport.export.create.cutoff', { date })}
      error={relative && !date && t('setting.exportImport.export.create.amount.invalid')}
    >
      <SettingsInline>
        <SettingsRadioGroup
          value={value.type}
          options={(['all', 'olderThan'] as const).map((type) => ({
            value: type,
            label: t(`setting.exportImport.export.create.${type}`),
          }))}
          onChange={(type) => onChange(type === 'all' ? { type } : lastYear)}
        />
        {relative && (
          <>
            <InputNumber
              aria-label={t('setting.exportImport.export.create.amount')}
              min={1}
              precision={0}
              style={{ width: 72 }}
              value={relative.amount || null}
              onChange={(amount) => onChange({ ...relative, amount: amount ?? Number.NaN })}
            />
            <SettingsSelect
              aria-label={t('setting.exportImport.export.create.unit')}
              width={104}
              value={relative.unit}
              options={timeUnits.map((unit) => ({
                value: unit,
                label: t(`setting.exportImport.export.create.unit.${unit}`, {
                  count: relative.amount || 0,
                }),
              }))}
              onChange={(unit) => onChange({ ...relative, unit })}
            />
          </>
        )}
      </SettingsInline>
    </SettingsField>
  );
}
