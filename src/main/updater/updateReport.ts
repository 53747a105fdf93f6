/*
 * Flattens a report on an update check or download into an event name and numbered string fields.
 * The fields that both kinds share are filled first, then those of the one kind are added.
 */
import type { TrackerFields } from '../monitor/telemetry.ts';
import type { DownloadTiming } from './updaterError.ts';

/**
 * A failed check has no version, so its event lacks `c2`. A failed download still has one, through
 * `DownloadTiming`.
 */
export type UpdateReport =
  | ({ kind: 'check'; trigger: string } & (
      | { result: 'available' | 'not_available'; version: string }
      | { result: 'failed'; stage: 'update_source' | 'update_feed'; code: string }
    ))
  | ({ kind: 'download' } & DownloadTiming &
      ({ result: 'success' } | { result: 'failed'; stage: 'download'; code: string }));

/** The tracker event of a check or a download. */
export function toTrackerEvent(
  report: UpdateReport,
  { appVersion, platform }: { appVersion: string; platform: string },
): [name: string, fields: TrackerFields] {
  // Spreading `false` adds nothing, so a field that doesn't apply is absent rather than undefined.
  const fields: TrackerFields = {
    c1: appVersion,
    ...('version' in report && { c2: report.version }),
    c3: platform,
    c4: report.result,
    ...(report.result === 'failed' && { c5: report.stage, c7: report.code }),
  };
  if (report.kind === 'check') {
    return ['corvane-desktop-update-check', { ...fields, c8: report.trigger }];
  }
  const timing = { c9: String(report.startedAt), c10: String(report.durationMs) };
  return ['corvane-desktop-update-download', { ...fields, ...timing }];
}
