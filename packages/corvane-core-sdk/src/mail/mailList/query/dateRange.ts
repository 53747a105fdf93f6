import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  type CorvaneDate,
  convertCorvaneDateToTimestamp,
  convertTimeStampToCorvaneDate,
  type SafeTimeZoneInfo,
} from 'corvane-utils';

export const MailListQueryDateStaticRanges = ['1D', '7D', '30D', '90D', '180D', '360D'] as const;
export type MailListQueryDateStaticRange = (typeof MailListQueryDateStaticRanges)[number];

export type ICorvaneDate = CorvaneDate;

/** A number of days back from today, or two calendar days that are both included. */
export type MailListQueryDateRange =
  MailListQueryDateStaticRange | { start: ICorvaneDate; end: ICorvaneDate };

export function isMailListQueryDateStaticRange(
  range: unknown,
): range is MailListQueryDateStaticRange {
  return MailListQueryDateStaticRanges.some((known) => known === range);
}

export function getStaticRangeDays(range: MailListQueryDateStaticRange): number {
  return Number.parseInt(range, 10);
}

/** Converts a date filter to instants: `startTime` is inclusive, `endTime` exclusive. */
export function resolveDateRange(
  range: MailListQueryDateRange | undefined,
  { dstRule, ...rest }: SafeTimeZoneInfo,
): EitherResult<{ startTime?: number; endTime?: number }> {
  const zone = { ...rest, safeTzDstRule: dstRule };
  // Days are added on the calendar, so that one with a clock change still counts as one day.
  const midnight = (date: ICorvaneDate, addedDays: number) =>
    convertCorvaneDateToTimestamp({ ...zone, date: { ...date, d: date.d + addedDays } });

  if (!range) return ok({});
  if (isMailListQueryDateStaticRange(range)) {
    const today = convertTimeStampToCorvaneDate({ ...zone, timeStamp: Date.now() });
    return ok({ startTime: midnight(today, -getStaticRangeDays(range)) });
  }
  if (range.start && range.end) {
    const [startTime, endTime] = [midnight(range.start, 0), midnight(range.end, 1)];
    if (startTime < endTime) return ok({ startTime, endTime });
  }
  return err({
    code: GlobalErrCode.REQUEST_PARAM_ERROR,
    reason: `invalid date range: ${JSON.stringify(range)}`,
  });
}
