/*
 * Runs the local search end to end against a synced account, then checks the field extraction
 * directly. The setup receives and indexes mail while the service is up, deletes one mail, adds an
 * irregular one, and finally stops the service and restarts the client. The search tests therefore
 * depend on what was stored before the restart. They share this one account and only read from it.
 */
import { SearchKeywordFieldValue } from 'corvane-interface';
import type { EncodedListQuery } from 'corvane-request-routes';
import { listMail, type SyncedAccount, startSyncedAccount, unwrap } from 'corvane-testing/node';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { getAttachmentNames, getSearchableBody } from './searchableFields.ts';

let account: SyncedAccount;

/** Makes a mail so long that another thread reads it. */
const picture = `<img src="data:image/png;base64,${'QUJD'.repeat(300_000)}">`;

/**
 * Keys serve as subjects, by which the tests recognise results. In Long, the picture alone has 1.2
 * million characters, more than the limit for indexed bodies; lastword after it can be found only
 * because style blocks and base64 data are removed before the body is cut.
 */
const mails = {
  English: '<p>The quarterly <a href="https://hiddenlink.example">report</a> on dredging</p>',
  Chinese: '<p>请查收本季度的财务报告，谢谢。</p>',
  Code: "<p>It's written in C++ by a@b.c</p><table><tr><td>leftcell</td><td>rightcell</td></tr></table>",
  World: `<p>เรียนคุณดา รายงานการประชุมประจำเดือนที่แนบมา</p><p>Isparta toplantısı, KAPI 4</p>
    <p>Отчёт о ёлках</p><p>来月の寄港スケジュールをＣＡＤでお送りします</p><p>Đường phố</p>
    <p>${'회의록'.normalize('NFD')}</p>`,
  Long: `<style>.stylesheetword{}</style>${'<p>filler 填充文字</p>'.repeat(5000)}${picture}<p>lastword</p>`,
  Removed: '<p>quarterly report, superseded</p>',
};

beforeAll(async () => {
  account = await startSyncedAccount();
  const { service, email, client, instance } = account;
  const from = { name: 'Zoë Quist', email: 'zq@dredge.example' };
  // Each mail is dated a second after the previous one, so newest first means the reverse of the
  // order above.
  const mailIds = Object.entries(mails).map(([subject, body], index) =>
    service.control.receiveMail({
      email,
      from,
      subject,
      body,
      date: Date.now() + index * 1000,
      fileNames: [`${subject}file.pdf`],
    }),
  );
  await instance.sync.catchUp();
  // Loads each mail through the client, so that its body is cached before the service goes away.
  for (const mailId of mailIds) unwrap(await client.request('MailLoadMail', { mailId }));
  await instance.localMailSearch.whenIndexed();
  // While the service is reachable, it answers the search, even though the index is complete.
  expect((await listMail(client, { keyword: 'superseded' })).mailSearchResultMeta?.source).toBe(
    'server',
  );

  // Deletes Removed, the last entry. It also contains "quarterly report", so the first keyword
  // case would list it if its index entry survived.
  await account.remote.request('MailOperateMails', {
    mails: JSON.stringify(mailIds.slice(-1)),
    op: 'delete_permanent',
  });
  await instance.sync.catchUp();
  // The service left out an address that it couldn't read.
  const items = [{ action: 1, itemId: 'odd', date: Date.now(), to: [{ alias: 'Zoe Quill' }] }];
  const body = { resultCode: 200, data: { folders: [{ syncKey: 'next', items }] } };
  // The prepared body replaces the reply to the next sync request, which brings in an item whose
  // recipient has an alias but no address.
  service.control.failNext({ request: '/v1/items/sync', failure: { body } });
  await instance.mailClient.syncFolder('2');
  await instance.localMailSearch.whenIndexed();
  // The index must survive the restart, since nothing can be fetched again afterwards.
  await account.stopService();
  await account.restartClient();
});

afterAll(() => account[Symbol.asyncDispose]());

const search = async (query: EncodedListQuery, page = {}) => {
  // The default sender keeps the irregular item, which has no sender, out of the results. A query
  // can override it because it is spread later.
  const found = await listMail(
    account.client,
    { fromEmails: ['zq@dredge.example'], ...query },
    page,
  );
  // Checked on every search, so a result from elsewhere cannot pass unnoticed.
  expect(found.mailSearchResultMeta).toEqual({ source: 'local' });
  return found.dataList.map(({ subject }) => subject);
};

// The cases cover prefixes, case and accent folding, full-width letters, scripts without spaces,
// and markup that must not be found. The Subject case is empty because "dredging" occurs only in a
// body, and that flag covers subject and sender.
it.each<[EncodedListQuery, string[]]>([
  [{ keyword: 'QUARTERLY rep' }, ['English']],
  [{ keyword: '财务' }, ['Chinese']],
  [{ keyword: '财务报告' }, ['Chinese']],
  [{ keyword: "it's" }, ['Code']],
  [{ keyword: 'in C++' }, ['Code']],
  [{ keyword: 'a@b.c' }, ['Code']],
  [{ keyword: 'rightcell' }, ['Code']],
  [{ keyword: 'lastword' }, ['Long']],
  [{ keyword: 'stylesheetword' }, []],
  [{ keyword: 'hiddenlink' }, []],
  [{ keyword: 'ประชุม' }, ['World']],
  // The mail has no such word, only one that begins with the same consonant.
  [{ keyword: 'ดี' }, []],
  [{ keyword: 'ısparta' }, ['World']],
  [{ keyword: 'kapı' }, ['World']],
  [{ keyword: 'отчет о елках' }, ['World']],
  [{ keyword: '寄港スケジュール' }, ['World']],
  [{ keyword: 'cad' }, ['World']],
  [{ keyword: 'duong' }, ['World']],
  [{ keyword: '회의' }, ['World']],
  [{ keyword: 'zoe' }, ['Long', 'World', 'Code', 'Chinese', 'English']],
  [{ keyword: 'codefile', keywordFields: SearchKeywordFieldValue.Attachment }, ['Code']],
  [{ keyword: 'dredging', keywordFields: SearchKeywordFieldValue.Subject }, []],
  [{ keyword: 'dredging', hasRead: true }, []],
  [{ keyword: 'dredging', endTime: Date.now() - 60_000 }, []],
  [{ keyword: 'dredging', startTime: Date.now() - 60_000 }, ['English']],
])('offline, %j finds %j', async (query, subjects) => {
  expect(await search(query)).toEqual(subjects);
});

it('pages through the matches, newest first', async () => {
  // The full order is Long, World, Code, Chinese, English, so skipping two and taking two leaves
  // the middle pair.
  expect(await search({}, { offset: 2, length: 2, mailSearchSource: 'local' })).toEqual([
    'Code',
    'Chinese',
  ]);
});

it('suggests recipients from the mail that is here', async () => {
  const suggest = async (keyword: string) => {
    const parameters = { keyword, accountOnly: '0', showAllAliases: '0' } as const;
    const found = unwrap(await account.client.request('RecipientSearchRecipients', parameters));
    return found.dataList.map(({ displayName, email }) => `${displayName} <${email}>`);
  };
  expect(await suggest('zoe q')).toEqual(['Zoë Quist <zq@dredge.example>']);
  expect(await suggest('dredge.ex')).toEqual(['Zoë Quist <zq@dredge.example>']);
  // This name belongs to the recipient without an address, who cannot be suggested.
  expect(await suggest('quill')).toEqual([]);
  expect(await suggest('nobody')).toEqual([]);
});

it('treats query syntax as text', async () => {
  const hostile = [
    'C++',
    '"',
    '""*',
    '*',
    'NEAR(a b)',
    'a OR',
    '{body}: x',
    '\0',
    '\ud800',
    'צה"ל',
    "'; DROP TABLE StorageMail; --",
    'x '.repeat(3000),
  ];
  // Each string goes through both the keyword and the address terms. Results don't matter here;
  // the search must succeed and stay local.
  for (const keyword of hostile) await search({ keyword, toEmails: [keyword] });
  // As an operator, OR would find English and Long. As plain text it is one more word to match,
  // and no mail has them all.
  expect(await search({ keyword: 'dredging OR lastword' })).toEqual([]);
});

// Columns that don't hold a readable record, and marks of protection, leave the body empty. Only
// the absence of marks or the algorithm "plain" keeps the text.
it.each([
  [{}, 'text'],
  [{ extData: JSON.stringify({ 'x-tervix-smime-body-crypto': '{"algorithm":"plain"}' }) }, 'text'],
  [{ extData: JSON.stringify({ 'x-tervix-smime-body-crypto': '{"algorithm":"sm4"}' }) }, ''],
  [{ extData: JSON.stringify({ 'x-tervix-smime-body-crypto': 7 }) }, ''],
  [{ extData: '[]' }, ''],
  [{ extendHeaders: 'broken' }, ''],
  [{ extendHeaders: '{"x-tervix-confidentiality-mail":"1"}' }, ''],
  [{ extendHeaders: '{"x-tervix-p2p-encryption":"1"}' }, ''],
  [{ extendHeaders: '{"x-tervix-confidentiality-identity":""}' }, ''],
  [{ confidentialityForSave: '{}' }, ''],
])('the searchable body of a mail with %j is "%s"', (columns, body) => {
  const mail = {
    bodyHTML: '<b>text</b>',
    bodyPlain: null,
    extendHeaders: null,
    extData: null,
    confidentialityForSave: null,
  };
  expect(unwrap(getSearchableBody({ ...mail, ...columns }))).toBe(body);
});

it('reads attachment names from whatever is stored', () => {
  // Unusable entries are dropped one by one, without losing the valid name beside them.
  expect(getAttachmentNames('[{"name":"a"},{"name":1},null]', 'name')).toEqual([{ fileName: 'a' }]);
  expect(['{}', 'broken', null].flatMap((json) => getAttachmentNames(json, 'name'))).toEqual([]);
});
