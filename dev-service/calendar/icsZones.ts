/*
 * Builds a lookup from the zone names in an iCalendar file to zones with an offset in
 * milliseconds. Each VTIMEZONE is first sought by name in the zone database, and its own
 * definition is used if that fails. Names without a VTIMEZONE go to the database when they are
 * looked up.
 */
import { getUtcOffsetMinutes } from 'corvane-utils';
import ICAL from 'ical.js';
import type { Component } from './readIcsComponents.ts';
import type { Zone } from './wallClock.ts';

/** The zones that an iCalendar file uses, by their names in the file. */
export type FindZone = (id: string) => Zone | undefined;

/** Some programs put their own address before a name: "/example.org/America/Chicago". */
function findKnownZone(name: string): Zone | undefined {
  // "/example.org/America/Chicago" is tried whole, then as "example.org/America/Chicago", then as
  // "America/Chicago", and the first known name wins.
  const parts = name.split('/');
  const ids = name.startsWith('/') ? parts.map((_, start) => parts.slice(start).join('/')) : [name];
  for (const id of ids) {
    const offset = getUtcOffsetMinutes(Date.now(), id);
    // The offset is the one in force now, not at the time of an event.
    if (offset.isOk()) return { id, offset: offset.value * 60_000 };
  }
  return undefined;
}

/** The latest change of a kind, which is the one that still applies. */
function latest(zone: Component, name: 'standard' | 'daylight'): Component | undefined {
  // The text of a time begins with the year, so alphabetical order is order in time.
  const startOf = (change: Component) => String(change.getFirstPropertyValue('dtstart'));
  return zone
    .getAllSubcomponents(name)
    .sort((a, b) => startOf(a).localeCompare(startOf(b)))
    .at(-1);
}

function offsetMs(change: Component, property: 'tzoffsetfrom' | 'tzoffsetto'): number {
  const offset = change.getFirstPropertyValue(property);
  // A missing or unreadable offset counts as 0.
  return offset instanceof ICAL.UtcOffset ? offset.toSeconds() * 1000 : 0;
}

/**
 * Without both a start and a rule the result is an empty list, which `flatMap` drops in
 * `describeZone`.
 */
function describeChange(change: Component) {
  const start = change.getFirstPropertyValue('dtstart');
  const rule = change.getFirstPropertyValue('rrule');
  if (!(start instanceof ICAL.Time && rule instanceof ICAL.Recur)) return [];
  const { year, month, day, hour, minute, second } = start;
  const fields = Object.entries({ year, month, day, hour, minute, second });
  // A BYDAY value of "-1SU" is split into number "-1" and weekday "SU"; plain "SU" gets an empty
  // number.
  return {
    tzoffsetFrom: `${offsetMs(change, 'tzoffsetfrom')}`,
    tzoffsetTo: `${offsetMs(change, 'tzoffsetto')}`,
    dtStart: Object.fromEntries(fields.map(([field, value]) => [field, `${value}`])),
    recurRuleList: [
      {
        byMonthList: rule.parts.BYMONTH?.map(String),
        byDayList: rule.parts.BYDAY?.map((value) => ({
          number: value.slice(0, -2),
          weekday: value.slice(-2),
        })),
      },
    ],
  };
}

/**
 * The offset is that of standard time where there is one: +1000 gives 36,000,000. The clock
 * changes are attached only if both kinds could be described, since one alone doesn't make a
 * yearly cycle.
 */
function describeZone(id: string, zone: Component): Zone | undefined {
  const [standard, daylight] = [latest(zone, 'standard'), latest(zone, 'daylight')];
  const usual = standard ?? daylight;
  if (!usual) return undefined;
  const daylightcList = [daylight ?? []].flat().flatMap(describeChange);
  const standardcList = [standard ?? []].flat().flatMap(describeChange);
  const hasDaylight = daylightcList.length > 0 && standardcList.length > 0;
  return {
    id,
    offset: offsetMs(usual, 'tzoffsetto'),
    ...(hasDaylight && { rawWsTimeZone: { daylightcList, standardcList } }),
  };
}

/** Prefers the zone database, which also knows how the clocks used to change. */
export function readIcsZones(calendar: Component): { findZone: FindZone; onlyZone?: Zone } {
  const zones = new Map(
    calendar.getAllSubcomponents('vtimezone').flatMap((component): [string, Zone][] => {
      const id = String(component.getFirstPropertyValue('tzid') ?? '');
      const zone = findKnownZone(id) ?? describeZone(id, component);
      return zone ? [[id, zone]] : [];
    }),
  );
  // Zero zones and several zones both leave `onlyZone` undefined, so callers must have a fallback.
  const [onlyZone, ...others] = zones.values();
  return {
    findZone: (id) => zones.get(id) ?? findKnownZone(id),
    onlyZone: others.length === 0 ? onlyZone : undefined,
  };
}
