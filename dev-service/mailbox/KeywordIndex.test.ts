/*
 * Checks the keyword index against a plain scan of the same mails, on an in-memory database. Two
 * mailboxes share the tables: one is searched, the other only supplies enough mails to make the
 * index build itself. The comparison runs once on the fresh index and again after writes that
 * leave parts of it outdated.
 */
import Database from 'better-sqlite3';
import { SearchKeywordFieldValue } from 'corvane-interface';
import { expect, test } from 'vitest';
import { ChangeLog, changeTables } from './ChangeLog.ts';
import { maxUnindexedMails } from './KeywordIndex.ts';
import type { NewMail } from './Mail.ts';
import { MailStore } from './MailStore.ts';
import type { MailQuery } from './mailQuery.ts';
import { mailTables } from './mailRows.ts';

const { Subject, Body, Attachment, All } = SearchKeywordFieldValue;
/**
 * '_' occurs in no sample and would match everything as a wildcard. 'p><p' spans a tag, where the
 * index cuts its passages, so `resolve` must hand that query back.
 */
const keywords = ['CRANE', 'rane 2', 'ida', 'plan.p', 'Ärger', 'ärger', '100%', '_', '🚢', 'p><p'];

const file = (name: string, contentId?: string) => ({
  name,
  contentId,
  id: '1',
  size: 1,
  fileId: 1,
});
const mail = (fields: Partial<NewMail> = {}): NewMail => ({
  folderId: '2',
  date: 1,
  messageId: '',
  subject: 'Other',
  body: 'Nothing',
  isHtml: true,
  from: { name: 'Per', email: 'per@tugs.example' },
  to: [],
  cc: [],
  bcc: [],
  attachments: [],
  ...fields,
});
const samples = [
  mail({ subject: 'Crane 2 at 100%' }),
  mail({ body: '<p>Ärger with the crane</p><p>2 🚢</p>' }),
  mail({ cc: [{ name: 'Ida', email: 'lund@pilots.example' }] }),
  mail({ attachments: [file('Plan.pdf'), file('crane.png', 'inline')] }),
];

test('the index finds what a scan finds, also after mails were added, changed and removed', () => {
  const database = new Database(':memory:').exec(mailTables + changeTables);
  const [mails, others] = [1, 2].map(
    (account) =>
      new MailStore(database, account, new ChangeLog(database, account, () => undefined)),
  ) as [MailStore, MailStore];
  const idsOf = (query: MailQuery) => mails.list(query).map(({ id }) => id);
  function expectSameResults() {
    // `resolve` returns the query with its keyword when it declines to use the index. Without this
    // check the comparisons could pass by scanning twice.
    expect(mails.keywords.resolve({ keyword: 'crane' }).keyword).toBeUndefined();
    for (const keyword of keywords) {
      for (const keywordFields of [Subject, Body, Attachment, All]) {
        const query = { keyword, keywordFields };
        expect(idsOf(mails.keywords.resolve(query)), keyword).toEqual(idsOf(query));
      }
    }
  }
  // The samples go in twice, so the copies still hold the same passages after the first three
  // mails are changed or removed.
  const [rewritten, extended, removed] = [...samples, ...samples].map((one) => mails.add(one));
  // The threshold looks at the highest mail id across accounts: 8 mails here and 5004 there exceed
  // 5000.
  others.fill([...samples, ...Array.from({ length: maxUnindexedMails }, () => mail())]);
  // Subject and body give two hits per set of samples; 'crane.png' is an inline picture and does
  // not count.
  expect(idsOf({ keyword: 'crane' })).toHaveLength(4);
  expectSameResults();

  if (!rewritten || !extended || !removed) throw new Error('The samples are missing.');
  mails.replace(rewritten, mail({ body: 'For Ida' }));
  mails.changeContent(extended, { attachments: [file('plan.png')] });
  mails.remove([removed]);
  // These few new mails stay below the threshold, so they are found by the scan that supplements
  // the index.
  mails.fill(samples);
  expectSameResults();
});
