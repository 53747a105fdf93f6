/*
 * Turns timeline entries into log records whose values sit in numbered fields. In both kinds `p1`
 * holds the start time, while the meaning of the later fields depends on the kind. The functions
 * keep no state, and each call makes one log call on the tracker that it is given.
 */
import type { Core } from '../../core/Core.ts';
import type { Fields } from '../../core/values.ts';
import { toReportableUrl } from './toReportableUrl.ts';

type Tracker = Pick<Core, 'log'>;

/**
 * Gives `c1` for index 0 up to `c10` for index 9.
 */
const ownFields = Array.from({ length: 10 }, (_, index) => `c${index + 1}`);

/** An entry of the page's timeline, or a record like one. */
export interface UserTiming {
  startTime: number;
  duration?: number;
  entryType: string;
  name: string;
  detail?: unknown;
  [field: string]: unknown;
}

export function sendUserTimings(entry: UserTiming, tracker: Tracker): void {
  const { startTime, duration, entryType, name, detail } = entry;
  const fields: Fields = { p1: startTime, p2: duration, p3: entryType, p4: name, p5: detail };
  // Fields that the entry lacks are set to undefined.
  for (const field of ownFields) fields[field] = entry[field];
  tracker.log('usertiming', fields);
}

/** An entry of an element with an `elementtiming` attribute. */
export interface ElementTiming extends PerformanceEntry {
  identifier?: string;
  url?: string;
  element?: Element | null;
  naturalHeight?: number;
  naturalWidth?: number;
}

export function sendElementTimings(entry: ElementTiming, tracker: Tracker): void {
  // A missing or empty `url` is passed on as it is, without going through `toReportableUrl`.
  tracker.log('elementtiming', {
    p1: entry.startTime,
    p2: entry.identifier,
    p3: entry.name,
    p4: entry.url && toReportableUrl(entry.url),
    p5: entry.element?.tagName,
    p6: entry.naturalHeight,
    p7: entry.naturalWidth,
  });
}

/** Milliseconds since the page started to load. */
export const getCurrentTime = (): number => performance.now();
