/*
 * Follows mail to a reviewed group from sending to the reviewers' decision, and checks what
 * sender, members and reviewers see on the way. Each test starts its own service, so no mail or
 * group carries over. A test creates the group, sends to it and may then review; the counts, the
 * statuses and the pending list show the outcome. Received and pending mails are recognised by the
 * one subject that all the tests use.
 */
import {
  CorvaneMailSendStatus,
  MailGroupAuthority,
  QueryMimeItemsOpTypes,
  QueryMimeItemsStorageTypes,
} from 'corvane-interface';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type DevService, startDevService } from '../index.ts';
import { SystemFolder } from '../mailbox/folders.ts';
import { type ResponseBody, TestClient } from './TestClient.ts';

const { DeliveriedInside, MailGroupRejected, WaitApproval } = CorvaneMailSendStatus;
const at = (localPart: string) => `${localPart}@northmere.example`;
const group = at('tugs');
const subject = 'Tug rota';

let service: DevService;
let clara: TestClient;
let jonas: TestClient;
let mei: TestClient;

beforeEach(async () => {
  service = await startDevService();
  clara = new TestClient(service, at('clara.whitfield'));
  jonas = new TestClient(service, at('jonas.adeyemi'));
  mei = new TestClient(service, at('mei.tanaka'));
});
afterEach(() => service.stop());

/** Clara and Jonas are its members and its reviewers. */
async function createGroup(authority: MailGroupAuthority) {
  const switches = { newMemberNotice: false, contactShare: true, memberExitNeedApprove: false };
  const both = [clara.email, jonas.email];
  await clara.request('MailGroupCreateMailGroup', {
    requestJson: { ...switches, name: 'Tugs', email: group, authority, needApprove: true },
    isCreate: 1,
    mailGroupWhiteList: [],
    adminList: [],
    approverList: both,
  });
  // Creating the group names only the reviewers, so membership takes this second request. Mei is
  // in neither list and can play the outsider.
  await clara.request('MailGroupAddMailGroupMembers', { address: group, mailGroupMembers: both });
}

function send(sender: TestClient, ...emails: string[]) {
  const to = emails.map((email) => ({ email }));
  const mailJsonData = { from: { email: sender.email }, to, subject, body: '<p>Week 2</p>' };
  return sender.request('MailSendMail', { mailJsonData });
}

async function countReceived(client: TestClient) {
  const page = { query: { folderId: SystemFolder.Inbox }, offset: 0, length: 5 };
  const { dataList } = await client.request('MailQueryMailList', page);
  // The subject must match exactly, so a notice such as "To review: Tug rota" is not counted.
  return dataList.filter((mail: ResponseBody) => mail.subject === subject).length;
}

/**
 * Listing and deciding must name the same store, which is the reviewer's own.
 */
const auditStore = ({ email }: TestClient) => ({
  storageOwner: email,
  storageType: QueryMimeItemsStorageTypes.MailAudit,
});

async function findPending(reviewer: TestClient) {
  const page = { ...auditStore(reviewer), query: { status: 'pending' }, offset: 0, length: 20 };
  const { dataList } = await reviewer.request('MailQueryAuditMailList', page);
  // Gives undefined if no such mail waits. Tests use that to show that the list is clear, but
  // review needs a pending mail and throws without one.
  return dataList.find((mail: ResponseBody) => mail.subject === subject);
}

async function review(reviewer: TestClient, action: 'approve' | 'reject') {
  await reviewer.request('MailOperateMailAuditItems', {
    ...auditStore(reviewer),
    op: QueryMimeItemsOpTypes.MailAudit,
    opTarget: { items: [(await findPending(reviewer)).mailId] },
    opContext: { action },
  });
}

async function readStatuses(sender: TestClient) {
  // Reads the newest sent mail, so it must run before the sender sends another one.
  const { mailId } = await sender.newest(SystemFolder.Sent);
  const { dataMap } = await sender.request('MailGetMailSendStatus', { mails: [mailId] });
  return dataMap[mailId].sendStatusList.map(({ status }: ResponseBody) => status);
}

test('mail to a reviewed group waits for one approval, and reaches each member once', async () => {
  await createGroup(MailGroupAuthority.ALL);
  expect(await send(mei, group, clara.email)).toEqual({ status: 0 });
  // Clara is also addressed directly and has that copy at once. Jonas is reached only through the
  // group and has to wait.
  expect([await countReceived(clara), await countReceived(jonas)]).toEqual([1, 0]);
  // There is one status for each address in the mail, in the order of sending. The group counts as
  // one address, however many members it has.
  expect(await readStatuses(mei)).toEqual([WaitApproval, DeliveriedInside]);
  const { mailId } = await findPending(jonas);
  const request = await jonas.newest(SystemFolder.Inbox);
  expect(request.subject).toBe(`To review: ${subject}`);
  const { data } = await jonas.request('MailLoadMail', { mailId: request.mailId });
  // The notice must contain the id under which the mail waits in Jonas's list.
  expect(JSON.stringify(data)).toContain(mailId);

  await review(clara, 'approve');
  // Clara is now a recipient in two ways, directly and as a member, yet her count stays at 1.
  expect([await countReceived(clara), await countReceived(jonas)]).toEqual([1, 1]);
  expect(await readStatuses(mei)).toEqual([DeliveriedInside, DeliveriedInside]);
  // Clara's decision is enough, and it clears the mail from Jonas's list too.
  expect(await findPending(jonas)).toBeUndefined();
});

test('a rejected mail reaches nobody, and its sender is told', async () => {
  await createGroup(MailGroupAuthority.ALL);
  await send(mei, group);
  await review(jonas, 'reject');
  expect(await countReceived(clara)).toBe(0);
  // The sender can learn of the rejection in two ways, from the status of the sent mail and from a
  // notice in the inbox.
  expect(await readStatuses(mei)).toEqual([MailGroupRejected]);
  expect((await mei.newest(SystemFolder.Inbox)).subject).toBe(`Not delivered: ${subject}`);
});

test("a members-only group refuses an outsider, and a reviewer's mail passes", async () => {
  await createGroup(MailGroupAuthority.MAILGROUP);
  // Mei is no member, so the refusal comes in the answer to the sending itself, without a
  // reviewer's decision.
  expect((await send(mei, group)).fail).toEqual([group]);
  await send(clara, group);
  expect(await countReceived(jonas)).toBe(1);
  // This group needs approval too, but Clara is one of its reviewers, so her mail arrives at once
  // and leaves nothing for Jonas to decide.
  expect(await findPending(jonas)).toBeUndefined();
});
