import { MailExpandMode } from 'corvane-interface';

type MailList = readonly { mailId: string; read?: boolean }[];

const toIds = (mails: MailList) => mails.map(({ mailId }) => mailId);

export const getExpandMailIdsByExpandMode: Record<MailExpandMode, (mails: MailList) => string[]> = {
  [MailExpandMode.First]: (mails) => toIds(mails.slice(0, 1)),
  [MailExpandMode.Unread]: (mails) => toIds(mails.filter(({ read }) => !read)),
  [MailExpandMode.All]: toIds,
  [MailExpandMode.None]: () => [],
};

export const getDefaultExpandedMailIds = (mails: MailList, mode: MailExpandMode) =>
  getExpandMailIdsByExpandMode[mails.length === 1 ? MailExpandMode.All : mode](mails);
