/*
 * Converts between instants and the service's date fields, as the clock of a given zone shows
 * them. One direction lets `dayjs.safeTz` move the instant into the zone and reads the fields off
 * it; the other writes the fields as if they were UTC and has `instantWhenShown` find the matching
 * instant. Both build the zone with `toZone`.
 */
import type { Dayjs } from 'dayjs';
import type { SafeTimeZoneInfo, SafeTzDstRule } from './safeTimeZoneInfo.ts';
import { dayjs, offsetsOf } from './safeTz.ts';
import { instantWhenShown } from './zonedMoment.ts';

/** A date as the service writes it; `m` counts from 1. */
export interface CorvaneDate {
  y: number;
  m: number;
  d: number;
}

/** A wall-clock time as the service writes it. */
export interface CorvaneDateTime extends CorvaneDate {
  hr: number;
  min: number;
  sec: number;
}

interface ZoneParams {
  timeZone: string;
  utcOffsetMinutes: number;
  safeTzDstRule?: SafeTzDstRule;
}

function toZone({ timeZone, utcOffsetMinutes, safeTzDstRule }: ZoneParams): SafeTimeZoneInfo {
  return { timeZone, utcOffsetMinutes, dstRule: safeTzDstRule };
}

/**
 * Reads the fields in whatever zone `time` already carries; its milliseconds are lost.
 */
export function convertZonedTimeToCorvaneDateTime(time: Dayjs): CorvaneDateTime {
  return {
    y: time.year(),
    m: time.month() + 1,
    d: time.date(),
    hr: time.hour(),
    min: time.minute(),
    sec: time.second(),
  };
}

export function convertTimeStampToCorvaneDateTime(
  params: ZoneParams & { timeStamp: number },
): CorvaneDateTime {
  return convertZonedTimeToCorvaneDateTime(dayjs.safeTz(params.timeStamp, toZone(params)));
}

export function convertTimeStampToCorvaneDate(
  params: ZoneParams & { timeStamp: number },
): CorvaneDate {
  const { y, m, d } = convertTimeStampToCorvaneDateTime(params);
  return { y, m, d };
}

export function convertCorvaneDateTimeToTimestamp(
  params: ZoneParams & { dateTime: CorvaneDateTime },
): number {
  const { y, m, d, hr, min, sec } = params.dateTime;
  // The service's July is `m: 7`, but `Date.UTC` counts it as 6.
  return instantWhenShown(Date.UTC(y, m - 1, d, hr, min, sec), offsetsOf(toZone(params)));
}

/** The instant at which the day begins in the zone. */
export function convertCorvaneDateToTimestamp({
  date,
  ...zone
}: ZoneParams & { date: CorvaneDate }): number {
  return convertCorvaneDateTimeToTimestamp({
    ...zone,
    dateTime: { ...date, hr: 0, min: 0, sec: 0 },
  });
}
