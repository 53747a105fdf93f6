/*
 * Keeps a log of user activities in each mailbox and names the region of an address. Each call of
 * `logActivities` rewrites the whole record, with the new entries in front and the oldest cut off
 * at the limit.
 */
import type { UserActivity } from 'corvane-request-routes';
import type { Person } from 'corvane-spec';
import type { MailContent } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { defineRecord } from './defineRecord.ts';

export interface Activity {
  activity: UserActivity;
  time: number;
  ip: string;
  isSuccess: boolean;
  summary?: string;
  errorMessage?: string;
  folderName?: string;
  mail?: { subject: string; from: Person; to: Person[] };
}

const keptActivities = 500;

/** Newest first. */
export const activityLog = defineRecord<Activity[]>('activityLog', []);

export function logActivities(
  mailbox: Mailbox,
  entries: (Partial<Activity> & Pick<Activity, 'activity'>)[],
): void {
  // The entry is spread last, so its own values win over these defaults.
  const added = entries.map((entry) => ({
    time: Date.now(),
    ip: '127.0.0.1',
    isSuccess: true,
    ...entry,
  }));
  // Entries of one call keep the order in which they were given.
  activityLog.update(mailbox, (log) => [...added, ...log].slice(0, keptActivities));
}

export const describeMail = ({ subject, from, to }: MailContent) => ({ subject, from, to });

const regions: Record<string, string> = {
  '127.0.0.1': 'This computer',
  '192.0.2': 'Southampton, United Kingdom',
  '198.51.100': 'Rotterdam, Netherlands',
  '203.0.113': 'Jurong, Singapore',
};

/**
 * Tries the whole address, then the address without its last number; `undefined` if neither is
 * listed.
 */
export const regionOf = (ip: string) => regions[ip] ?? regions[ip.replace(/\.\d+$/, '')];
