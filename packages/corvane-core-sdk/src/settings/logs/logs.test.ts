/*
 * Exercises the log lists and paged reports through the settings SDK against a test service. The
 * tests make requests fail or replace their responses, then check both the rows and the offsets
 * that were sent. They cover retries, short pages, separation between accounts, text cleaning and
 * missing lists.
 */
import { ok } from 'corvane-err-utils';
import { unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { errorCodeOf, open, sendMail, startSettings } from '../testing/startSettings.ts';

it('pages through the logins, retrying failed pages including the first', async () => {
  const { clara, settings, failNext } = await startSettings();
  // Fails the request that opening the report sends, so the first page has to come from loadMore.
  failNext('AccountGetUserReports');
  const report = await open(settings.getUserLoginReportListRM());
  // The two simultaneous calls lead to a single request, the second 0 in the offsets below.
  await Promise.all([report.loadMore(), report.loadMore()]);
  failNext('AccountGetUserReports');
  // Of the four calls, the first fails at 50, the second repeats 50, the third fetches 100, and
  // the fourth sends nothing because the list has ended.
  for (const _ of [1, 2, 3, 4]) await report.loadMore();

  expect(clara.sent('AccountGetUserReports').map(({ offset }) => offset)).toEqual([
    0, 0, 50, 50, 100,
  ]);
  // Two pages hold at most 100 rows, so 111 distinct timestamps need all three.
  expect(new Set(report.value.entries.map(({ timestamp }) => timestamp)).size).toBe(111);
  for (const _ of [1, 2]) {
    expect(unwrap(await settings.batchGetLocationByIp('203.0.113.77')).region).toBe(
      'Jurong, Singapore',
    );
  }
  // The second lookup of the same IP is answered from the cache.
  expect(clara.sent('GetLocationByIp')).toHaveLength(1);
});

it('goes on behind a page that the service has returned short, at once if it is empty', async () => {
  const { clara, settings } = await startSettings();
  const returnNext = (records: object[]) =>
    clara.interceptNext('AccountGetUserReports', () => ok({ records, hasMore: true }));
  // The empty page claims that more follows, so opening goes straight on to offset 50, where it
  // finds one row. The next offset is 100, not 51, because the offset advances by the page size
  // and not by the rows received.
  returnNext([]);
  returnNext([{ properties: {} }]);
  const report = await open(settings.getUserLoginReportListRM());
  expect(report.value.entries).toHaveLength(1);
  await report.loadMore();
  expect(clara.sent('AccountGetUserReports').map(({ offset }) => offset)).toEqual([0, 50, 100]);
});

it('records what the account does, in both generations and for that account only', async () => {
  const { clara, jonas, settings, jonasSettings } = await startSettings();
  unwrap(await sendMail(clara, jonas.email, 'Berth plan'));
  // The wrong password is meant to fail; the operation log must record the attempt as
  // unsuccessful.
  await jonasSettings.validateLoginPassword({ password: 'guess' });

  expect(unwrap(await settings.getMailOutListAsync()).mailOutDataList[0]).toMatchObject({
    subject: 'Berth plan',
    receiverDisplayEmails: [jonas.email],
  });
  // Matching against an array also checks its length, so this log must hold exactly one entry.
  expect((await open(jonasSettings.getMailTransactionLogRm())).value.entries).toMatchObject([
    { type: 'MAIL_RECEIVED', subject: 'Berth plan', folderName: 'Inbox' },
  ]);
  expect(
    (await open(jonasSettings.getOperationLogRm({ activities: ['SECURITY_CHANGED'] }))).value
      .entries,
  ).toMatchObject([{ content: 'Verify by password', isSuccess: false }]);
});

it('cleans the display texts, and treats a missing list as an error', async () => {
  const { clara, settings } = await startSettings();
  // The doubled backslashes put literal backslashes into the data, as in escaped text: \" and \r\n
  // arrive as separate characters, not as a quote and a line break.
  const properties = {
    from: '\\"Ann Lee\\" <ann@a.example>',
    to: '\\"\\" <a@a.example>\\,\\r\\n b@a.example\\n',
  };
  // One replaced response for each of the two reports opened below.
  for (const _ of [1, 2])
    clara.interceptNext('AccountGetUserReports', () => ok({ records: [{ properties }] }));
  expect((await open(settings.getMailReceivedReportListRM())).value.entries).toMatchObject([
    { fromDisplayInfo: '"AnnLee"<ann@a.example>', folderName: '' },
  ]);
  expect((await open(settings.getMailSentReportListRM())).value.entries).toMatchObject([
    { receiverDisplayInfo: '<a@a.example>,b@a.example' },
  ]);
  clara.interceptNext('AccountGetMailInList', () => ok({}));
  expect(errorCodeOf(await settings.getMailInListAsync())).toBe('LOG_GET_MAIL_IN_LIST_FAILED');
});
