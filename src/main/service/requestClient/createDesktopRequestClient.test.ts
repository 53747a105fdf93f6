import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { EitherResult } from 'corvane-err-utils';
import { type RequestKey, requestKeys } from 'corvane-interface';
import type { RequestContracts, RequestParameters } from 'corvane-request-routes';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { startRoad } from './testing/startRoad.ts';

let road: Awaited<ReturnType<typeof startRoad>>;
let directory: string;
beforeAll(async () => {
  road = await startRoad();
  directory = await mkdtemp(join(tmpdir(), 'request-client-'));
});
afterAll(async () => {
  await road.stop();
  await rm(directory, { recursive: true });
});
beforeEach(() => road.service.control.reset({}));

const tokenPath = '/oauth2/v2.0/token.json';
const countOf = (name: string) => road.service.control.countRequests({})[name] ?? 0;

/** Parameters with which each request finds its place; all others need none for that. */
function parametersOf(): { [Key in keyof RequestContracts]?: RequestParameters<Key> } {
  const file = { type: 'path', path: join(directory, 'a.csv') } as const;
  const bytes = new Uint8Array([1]);
  const place = { stableMimeId: '1', attachmentId: 'a' };
  const emails = ['a@b.example'];
  return {
    MailGetMailIdByStableMimeId: place,
    MailGetReplyAllReceipients: { mailId: 'm' },
    MailImportEmlFile: { folderId: '2', fileInfo: file },
    MailSaveMail: { mailJsonData: '{}' },
    MailSendMail: { mailJsonData: '{}' },
    AppendAttachmentsFromResourceUrl: {
      email: 'a@b.example',
      draftStableMimeId: '1',
      attachmentInfo: { downloadUrl: 'u', name: 'n', clientId: 'c' },
    },
    AppendMailAsAttachment: {
      draftStableMimeId: '1',
      contentId: 'c',
      referenceMailId: 'm',
      referenceMailEmail: 'a@b.example',
      name: 'n',
    },
    AttachmentUploadChunk: {
      uploadId: 'u',
      filename: 'f',
      data: bytes,
      partition: { start: 0, end: 1 },
    },
    BatchGetBigAttachItem: { bigAttachIds: ['a'] },
    GetCalendarEventAttachmentDownloadUrl: {
      email: 'a@b.example',
      calendarId: 'c',
      eventId: 'e',
      attachmentId: 'a',
    },
    GetMailAttachmentDownloadUrl: place,
    MailGetConfidentialAttachmentDownloadUrl: {
      attachmentId: 'a',
      ownerEmail: 'a@b.example',
      ownerMailId: 'm',
      receiverEmail: 'c@b.example',
      receiverMailId: 'n',
    },
    CreateUploadAttachmentSession: { id: 't', attachment: {} },
    GetMailTemplateAttachmentDownloadUrl: { id: 't', attachmentId: 'a' },
    MailMergeUploadAttachment: { file },
    MailMergeUploadFile: { file, rcptColumnName: 'a' },
    ContactsPrepareImport: { file, groupId: 'g', charset: 'utf-8', repeat: '1' },
    DirectoryGetSubDepartmentList: { id: 'd' },
    DirectoryGetSubSharedFoldersList: { id: 'd' },
    AccountGetBatchContactSMIMEPublicKeys: { emails },
    BatchGetEmailInfo: { emails },
    GetDisplayInfoByEmail: { email: 'a@b.example' },
    GetLocationByIp: { ip: '10.0.0.1' },
    MailGroupImportMailGroupMembers: { groupId: 'g', fileInfo: { name: 'a', content: bytes } },
    CalendarImportCalendar: { calendarId: 'c', fileInfo: file },
    SettingUploadSMIMEIdentityToStagingArea: { file },
    GetQuarantineBatchMailNumber: { emails },
  };
}

const ask = (key: RequestKey, parameters: unknown): Promise<EitherResult<unknown>> =>
  road.client.request(key, parameters as RequestParameters<typeof key>);

it('takes every request key to its place at the service, and answers or says what is wrong', async () => {
  await writeFile(join(directory, 'a.csv'), 'a,b');
  const parameters: Partial<Record<RequestKey, unknown>> = parametersOf();
  const answers = requestKeys.map((key) => ask(key, parameters[key] ?? {}));
  for (const answer of await Promise.all(answers)) {
    if (answer.isErr()) expect(answer.value).toMatchObject({ code: /./, reason: /./ });
  }
  const asked = road.service.control.countRequests({});
  expect(requestKeys.filter((key) => !asked[key])).toEqual([]);
  expect((await ask('toString' as RequestKey, {})).value).toMatchObject({
    code: 'REQUEST_PARAM_ERROR',
    reason: 'unknown request key: toString',
  });
});

describe('a refused access token', () => {
  it('is renewed once, however many requests wait, and each of them is repeated once', async () => {
    road.service.control.expireTokens({ email: road.email });
    const asked = Array.from({ length: 20 }, () => ask('GetOrganizationSettings', {}));
    const answers = await Promise.all(asked);
    expect(answers.map((answer) => answer.isOk())).toEqual(new Array(20).fill(true));
    expect([countOf(tokenPath), countOf('GetOrganizationSettings')]).toEqual([1, 40]);
  });

  it('is renewed for a web-mail request and for an upload, whose file is read anew', async () => {
    for (const [key, parameters] of [
      ['GetAllTaskList', {}],
      ['CalendarImportCalendar', parametersOf().CalendarImportCalendar],
    ] as const) {
      road.service.control.reset({});
      road.service.control.expireTokens({ email: road.email });
      const answer = await ask(key, parameters);
      expect(answer.isErr() && answer.value.code).not.toBe('REQUEST_NOT_AUTH');
      expect([countOf(tokenPath), countOf(key)]).toEqual([1, 2]);
    }
  });

  it('ends the request when the service refuses the new one as well', async () => {
    const failure = { status: 401 };
    road.service.control.failNext({ request: 'GetOrganizationSettings', failure, times: 9 });
    const answer = await ask('GetOrganizationSettings', {});
    expect(answer.value).toMatchObject({ code: 'REQUEST_NOT_AUTH' });
    expect([countOf(tokenPath), countOf('GetOrganizationSettings')]).toEqual([1, 2]);
  });

  it('stays the answer when no new one can be had', async () => {
    road.service.control.revokeTokens({ email: road.email });
    const answer = await ask('GetOrganizationSettings', {});
    expect(answer.value).toMatchObject({ code: 'REQUEST_NOT_AUTH' });
    expect(countOf('GetOrganizationSettings')).toBe(1);
  });
});
