import { expect, it } from 'vitest';
import { getMailStatusKey, type MailStatusFlags } from './statusKeys.ts';

it.each<[MailStatusFlags, string | undefined]>([
  [{ isRead: false, folderId: '1', sendStatus: 3 }, 'Unread'],
  [{ folderId: '1', sendStatus: 0 }, 'Sending'],
  [{ folderId: '1', sendStatus: 3, showReadStatus: true }, 'Read'],
  [{ folderId: '1', sendStatus: -1, isReplied: true }, undefined],
  [{ folderId: '2', sendStatus: 3, isForwarded: true }, 'Forwarded'],
  [{ isSystemMail: true, isReplied: true }, 'System'],
  [{ folderId: '5', isTimingSend: true }, 'TimingSend'],
  [{ folderId: '2', isTimingSend: true }, 'Read'],
  [{ calendarMethod: 'CANCEL', isReplied: true }, 'CalendarCancel'],
  [{ calendarMethod: 'COUNTER', isReplied: true }, undefined],
  [{ isReplied: true, isForwarded: true }, 'Replied'],
])('%j has the status %s', (flags, key) => {
  expect(getMailStatusKey({ isRead: true, ...flags })).toBe(key);
});
