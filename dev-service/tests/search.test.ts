/*
 * Checks how mails, conversations and drive files are searched, against one running service that
 * the tests share. Three mails are put into folder 3 of a mailbox beforehand, and the query tests
 * name their hits by the first letters of the subjects, in the order returned. Later tests add
 * their data in other places, so folder 3 keeps exactly these three.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type DevService, startDevService } from '../index.ts';
import { jonas } from '../sample/people.ts';
import { type ResponseBody, TestClient } from './TestClient.ts';

let service: DevService;
let client: TestClient;

const noon = Date.parse('2024-03-05T12:00:00Z');
/**
 * Beta and Gamma share a date, and Gamma, received later, is expected first. Alpha lies 400 ms
 * after noon, within the very second that the date queries name.
 */
const mails = [
  { subject: 'Alpha 100%', from: 'Ann@a.example', date: noon + 400, fileNames: ['a "b".pdf', 'c'] },
  {
    subject: 'Beta',
    from: 'bob@b.example',
    date: noon + 1000,
    body: 'pilot Отчёт Isparta คำสั่งซื้อ',
    sessionId: 's',
  },
  { subject: "Gamma' OR 1=1 --", from: 'ann@a.example', date: noon + 1000, sessionId: 's' },
];

beforeAll(async () => {
  service = await startDevService();
  client = new TestClient(service, jonas.email);
  for (const { from, ...mail } of mails) {
    service.control.receiveMail({
      ...mail,
      email: jonas.email,
      folderId: '3',
      from: { email: from },
    });
  }
});
afterAll(() => service.stop());

/**
 * The brackets keep an OR inside the query from reaching beyond folder 3.
 */
const search = (query: string, rest = {}) =>
  client.request('MailQueryMailListV2', { query: `folderId="3" AND (${query})`, ...rest });
const initials = ({ messages }: ResponseBody) =>
  messages.map(({ subject }: ResponseBody) => subject[0]).join('');

// AND binds tighter than OR: read from left to right, the query that expects BA would lose Beta,
// which has no attachments. Dates compare by whole seconds, so Alpha at noon plus 400 ms counts as
// noon and is not later than it.
test.each([
  ['subject:"%"', 'A'],
  [`subject="Gamma' OR 1=1 --"`, 'G'],
  ['fromEmail="ANN@a.example"', 'GA'],
  [`toEmail="${jonas.email}" AND NOT from:"ann"`, 'B'],
  ['body:"pilot" OR subject:"a" AND hasAttachments=true', 'BA'],
  ['body:"отчёт" AND body:"ısparta" AND body:"สั่ง"', 'B'],
  ['attachname:"\\"b\\""', 'A'],
  ['date>2024-03-05T12:00:00Z', 'GB'],
  ['date<=2024-03-05T12:00:00Z', 'A'],
])('%s finds %s', async (query, expected) => {
  expect(initials(await search(query))).toBe(expected);
});

test.each(['subject:"open', 'size>1 size>2', 'secret="x"', 'isRead=1', 'date>2024', '(size>1', ''])(
  'rejects the query "%s"',
  async (query) => {
    expect(await search(query)).toMatchObject({ detailErrorCode: 'search.invalidQuery' });
  },
);

test('a cursor steps through mails with equal dates, and a foreign one is rejected', async () => {
  let seen = '';
  // The cursor '$' marks the end. With one mail to a page, the step from G to B crosses equal
  // dates, where a cursor made of the date alone would skip or repeat a mail.
  for (let cursor = ''; cursor !== '$'; ) {
    const page = await search('size>=0', { size: 1, cursor });
    seen += initials(page);
    cursor = page.nextCursor;
  }
  expect(seen).toBe('GBA');
  expect(await search('size>=0', { cursor: 'x' })).toMatchObject({
    detailErrorCode: 'list.invalidCursor',
  });
});

test('a conversation lies only in the time window of its latest mail', async () => {
  service.control.receiveMail({
    email: jonas.email,
    folderId: '6',
    from: jonas,
    subject: 'Old',
    sessionId: 't',
    date: noon,
  });
  service.control.receiveMail({
    email: jonas.email,
    folderId: '6',
    from: jonas,
    subject: 'New',
    sessionId: 't',
  });
  const count = async (window: object) =>
    (await client.request('MailListConversations', { folderId: '6', ...window })).conversations
      .length;
  // The latest mail of the conversation is later than noon + 1, so the window that ends there
  // counts none, although Old, dated noon, lies inside it.
  expect([await count({ endTime: noon + 1 }), await count({ startTime: noon + 1 })]).toEqual([
    0, 1,
  ]);
});

test('a drive is searched in whatever case its names are written', async () => {
  const drive = { storageOwner: jonas.email, storageType: 'corvane_mt_netdisk' };
  const itemData = { isDir: true, subject: 'Договор', parentId: '/#user/' };
  await client.request('MMSSaveMimeItem', { ...drive, itemData });
  const names = async (keyword: string) => {
    const query = { keywords: [keyword] };
    const page = { ...drive, query, offset: 0, length: 10 };
    const { dataList } = await client.request('DriveQueryFileList', page);
    return dataList.map(({ subject }: ResponseBody) => subject);
  };
  // The percent sign is searched for as itself; as a wildcard it would find the folder.
  expect([await names('договор'), await names('%')]).toEqual([['Договор'], []]);
});
