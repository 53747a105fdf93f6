/*
 * Checks how a client keeps up with its mailbox: by timed refreshes, by synchronising a folder
 * with a key, by paging back to older mail, and over an open push connection. The tests change the
 * mailbox through service.control or through client requests and then look at what is reported.
 * They share one service and one mailbox, so each compares with a state it has read itself, not
 * with fixed totals.
 */
import { readFileSync } from 'node:fs';
import { request } from 'node:https';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type DevService, startDevService } from '../index.ts';
import { SystemFolder } from '../mailbox/folders.ts';
import { clara as claraPerson, omar } from '../sample/people.ts';
import { type ResponseBody, TestClient } from './TestClient.ts';

const email = claraPerson.email;
const inbox = { folderId: SystemFolder.Inbox };
let service: DevService;
let clara: TestClient;

beforeAll(async () => {
  service = await startDevService({ mails: 300 });
  clara = new TestClient(service, email);
});
afterAll(() => service.stop());

async function syncInbox(entry: object): Promise<ResponseBody> {
  const { folders } = await clara.core('/v1/items/sync', { folders: [{ ...inbox, ...entry }] });
  return folders[0];
}

test('a refresh reports the used storage after mail has arrived', async () => {
  const refresh = (parameters = {}) => clara.request('NavigateGetTimerRefreshData', parameters);
  const { incrementId, mailboxQuota: before } = await refresh({ forceRefreshQuota: '1' });
  // The incrementId stands for what the client has already been told: sent back at once it brings
  // no quota, and sent again after a mail has arrived it does.
  expect((await refresh({ incrementId })).mailboxQuota).toBeUndefined();
  service.control.receiveMail({ email, from: omar, subject: 'Plans', body: '<p>Hello</p>' });
  const { mailboxQuota } = await refresh({ incrementId });
  expect(mailboxQuota.usedStorage).toBeGreaterThan(before.usedStorage);
});

test('a client follows a folder by its key, until a full synchronisation is due', async () => {
  const first = await syncInbox({ windowSize: 25 });
  expect(first).toMatchObject({ forceFullSync: true, more: true });
  const [newest, second] = first.items;

  const arrived = service.control.receiveMail({ email, from: omar, subject: 'Fresh' });
  await clara.request('MailOperateMails', { mails: [newest.itemId], op: 'markread' });
  await clara.request('MailOperateMails', { mails: [second.itemId], op: 'delete' });
  // The key dates from before all three events, so the reply has an item for each: action 1 for
  // the new mail, 2 for the changed one, and 3 with nothing but the id for the deleted one.
  const changes = await syncInbox({ syncKey: first.syncKey });
  expect(changes.items).toEqual([
    expect.objectContaining({ itemId: arrived, action: 1, subject: 'Fresh' }),
    expect.objectContaining({ itemId: newest.itemId, action: 2, read: true }),
    { itemId: second.itemId, action: 3 },
  ]);
  expect((await syncInbox({ syncKey: changes.syncKey })).items).toEqual([]);

  service.control.forceFullSync({ email });
  // The same key was good for an empty list of changes a moment ago.
  expect(await syncInbox({ syncKey: changes.syncKey })).toMatchObject({ forceFullSync: true });
});

test('paging into the past finds every mail once, also after the cursor mail has gone', async () => {
  // Read before paging starts, because the loop deletes a mail that it has already counted in
  // found.
  const { total } = await clara.request('MailQueryMailList', { query: inbox });
  const found: string[] = [];
  let oldestItemId: string | undefined;
  for (let more = true; more; ) {
    const page = await syncInbox({ oldestItemId, windowSize: 50 });
    found.push(...page.items.map(({ itemId }: { itemId: string }) => itemId));
    oldestItemId = found.at(-1);
    // Holds after a first page of 50. The mail that the next request names as its cursor is then
    // gone, and paging must still go on from its place.
    if (found.length === 50) {
      await clara.request('MailOperateMails', { mails: [oldestItemId], op: 'delete_permanent' });
    }
    more = page.more;
  }
  expect(new Set(found).size).toBe(total);
});

test('a change reaches an open push connection at once', async () => {
  const { accessToken } = service.control.signIn({ email });
  const { services } = (await (await fetch(`${service.url}/autoDiscover`)).json()) as ResponseBody;
  const gateway = services.find((entry: ResponseBody) => entry.service === 'tamrix-httppush').url;
  const frames: Buffer[] = [];
  // The request function of node:https takes the service's own certificate as an authority through
  // ca.
  const connection = request(new URL('/subscribe/v1', gateway), {
    method: 'POST',
    ca: readFileSync(service.certificateFile),
    headers: { 'content-type': 'application/x-www-form-urlencoded' },
  });
  connection.on('response', (response) => response.on('data', (data) => frames.push(data)));
  connection.end(
    new URLSearchParams({ type: 'increment', syncFolders: '[]', accessToken }).toString(),
  );
  // Waiting for the opening frame, type 0x10 with length 0, makes sure that the connection stands
  // before the mail arrives.
  await expect.poll(() => frames[0]).toEqual(Buffer.from([0x10, 0]));

  service.control.receiveMail({ email, from: omar, subject: 'Ring' });
  await expect.poll(() => frames.length).toBe(2);
  const [type, low = 0, high = 0] = frames[1] ?? [];
  expect(type).toBe(0xa0);
  // A length above 127 takes two bytes, the lower seven bits first, with the top bit of the first
  // byte set. For 200 bytes, low is 0xc8 and high is 1: 72 + 128 = 200, and the data starts at
  // byte 3 instead of 2.
  const isLong = low > 0x7f;
  const data = frames[1]?.subarray(isLong ? 3 : 2) ?? Buffer.alloc(0);
  expect(data.length).toBe(isLong ? (low & 0x7f) + (high << 7) : low);
  expect(JSON.parse(data.toString())).toMatchObject({
    type: 'MailChange',
    data: { folders: [inbox] },
  });

  // The listener is set before the drop, so that the close event cannot be missed.
  const ended = new Promise((resolve) => connection.once('close', resolve));
  service.control.dropPush({ email });
  await ended;
});
