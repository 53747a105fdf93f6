import { expect, it } from 'vitest';
import type { IMailData } from '../../records.ts';
import { getSendMailOptionsFromMail } from '../factories/storedMail.ts';
import {
  fixRecipientsName,
  resolveRecipientsNameMap,
  resolveReplyRecipients,
} from './replyRecipients.ts';
import type { SenderOption } from './senders.ts';

const person = (email: string) => ({ email, name: '', displayEmail: email, displayName: email });
const mail: IMailData = {
  id: '1',
  mailId: '1',
  folderId: '2',
  read: true,
  tagList: [],
  summary: '',
  timestamp: 0,
  html: true,
  clientExtraInfo: {},
  from: person('from'),
  sender: person('sender'),
  to: [person('to')],
};

it.each<[Partial<IMailData>, SenderOption['type'][], string[]]>([
  [{ replyto: [person('r1'), person('r2')] }, [], ['r1', 'r2']],
  [{ replyto: [] }, [], ['sender']],
  [{ clientExtraInfo: { 'x-tervix-self-onbehalf': '1' } }, [], ['from']],
  [{}, ['alias'], ['to']],
  [{}, ['mailBehalf'], ['sender']],
  [{}, ['default'], ['to']],
  [{}, ['default', 'mailBehalf'], ['sender']],
])('replies to %j, with the author as an identity of kind %j', (fields, kinds, expected) => {
  const senders = kinds.map((type) => ({ type, from: { email: 'FROM', name: '' } }));
  const { to } = resolveReplyRecipients({ ...mail, ...fields }, senders);
  expect(to.map(({ email }) => email)).toEqual(expected);
});

it('shows the address of a reply that goes elsewhere, also if all are replied to', () => {
  const named = (email: string) => ({ ...person(email), name: 'Ann', displayName: 'Ann' });
  const replyto = [named('ann@firm'), named('ann@evil')];
  const asked = { ...mail, from: named('ANN@firm'), sender: undefined, replyto };
  const to = [
    { email: 'ann@firm', name: 'Ann' },
    { email: 'ann@evil', name: 'ann@evil' },
  ];
  expect(resolveReplyRecipients(asked, []).to).toEqual(to);
  const fromService = { to: to.map(({ email }) => ({ email, name: 'Ann' })), cc: [], bcc: [] };
  expect(fixRecipientsName(fromService, resolveRecipientsNameMap(asked)).to).toEqual(to);
});

const [form, login, customer, colleague] = ['info@firm', 'ann@firm', 'customer', 'bob@firm'];

it.each([
  ['a form, to the same address', [form], [customer], [customer]],
  ['a form, to another own address', ['ANN@firm'], [form, customer], [form, customer]],
  ['the user, to others', [login, colleague], [customer], [login, colleague]],
  ['the user, to themselves', [login], [form], [login]],
  ['the user, to nobody by name', [], [customer], []],
])('replies to mail with an own address as its author, from %s', (_, to, replyto, expected) => {
  const senders: SenderOption[] = [
    { type: 'default', from: { email: login, name: '' } },
    { type: 'alias', from: { email: form, name: '' } },
  ];
  const written = { ...mail, from: person(form), to: to.map(person), replyto: replyto.map(person) };
  const recipients = resolveReplyRecipients(written, senders).to;
  expect(recipients.map(({ email }) => email)).toEqual(expected);
});

it.each([
  [{ 'x-tervix-replied-mail': 'r', 'x-tervix-forwarded-mail': 'f' }, undefined, 'REPLY_MAIL'],
  [{ 'x-tervix-forwarded-mail': 'f' }, undefined, 'FORWARD_MAIL'],
  [{ 'x-tervix-forwarded-cal': '1' }, 'REQUEST', 'FORWARD_EVENT'],
  [{ 'x-tervix-forwarded-cal': '1' }, 'REPLY', 'REPLY_EVENT'],
  [{ 'x-tervix-forwarded-cal': '1' }, undefined, 'NEW_MAIL'],
])('reopens a draft with %j and the method %s as %s', (clientExtraInfo, method, type) => {
  const calendar = method ? { method, event: {} } : undefined;
  expect(getSendMailOptionsFromMail({ clientExtraInfo, calendar }).type).toBe(type);
});
