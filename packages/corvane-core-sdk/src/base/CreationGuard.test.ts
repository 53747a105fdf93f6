import type { EitherResult } from 'corvane-err-utils';
import { MailGroupAuthority } from 'corvane-interface';
import type { ContractKey } from 'corvane-request-routes';
import {
  colleagueEmail,
  connectTestSdk,
  sampleEmail as owner,
  startTestSdk,
  type TestSdk,
  unwrap,
} from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { ContactsSystemFolderIds } from '../people/constants.ts';
import { open } from '../settings/testing/startSettings.ts';
import type { CreationForm } from './CreationGuard.ts';

type Create = (sdk: TestSdk['sdk']) => ReturnType<TestSdk['sdk']['groupSDK']['createGroup']>;

const groupEmail = 'tugs@northmere.example';
const mailGroup = {
  mailGroupName: 'Tugs',
  mailGroupEmail: groupEmail,
  authority: MailGroupAuthority.ALL,
  adminList: [owner],
  approverList: [],
  mailGroupWhiteList: [],
  needApprove: false,
  contactShare: true,
  newMemberNotice: false,
  memberExitNeedApprove: false,
};

// Their names are unique, so that the service refuses a second one.
const creations: [ContractKey, Create][] = [
  [
    'ContactsCreateContactFolder',
    async ({ peopleSDK }) =>
      (await peopleSDK.createContactFolder({ folderName: 'Tugs' })).applyOnOk(() => undefined),
  ],
  [
    'NavigateCreateFolder',
    ({ mailSDK }) => mailSDK.getNavigationRM().createFolder({ name: 'Tugs', parentFolderId: '' }),
  ],
  [
    'NavigateCreateTag',
    async ({ mailSDK }) =>
      (await mailSDK.createTag({ name: 'Tugs', color: '#112233' })).applyOnOk(() => undefined),
  ],
  ['GroupSaveGroup', ({ groupSDK }) => groupSDK.createGroup({ groupName: 'Tugs', groupEmail })],
  ['MailGroupCreateMailGroup', ({ peopleSDK }) => peopleSDK.createMailGroup(mailGroup)],
  [
    'MMSSaveMimeItem',
    ({ driveSDK }) =>
      driveSDK.createNetDriveFolder({ owner, parentId: '/#user/', folderName: 'Tugs' }),
  ],
];

it.each(creations)(
  'finds what was created when the response of %s got lost, at once or at the next attempt',
  async (request, create) => {
    for (const failure of ['badGateway', 'gatewayTimeout', 'emptyResponse'] as const) {
      await using test = await startTestSdk();
      test.service.control.failNext({ request, failure });
      if (failure === 'gatewayTimeout') expect((await create(test.sdk)).isErr()).toBe(true);
      unwrap(await create(test.sdk));
      expect(test.sent(request)).toHaveLength(1);
      // What somebody else has created is still refused.
      expect((await create(test.sdk)).isErr()).toBe(true);
    }
  },
);

interface Lookalikes {
  create(which: 'first' | 'second'): ReturnType<Create>;
  count(): Promise<number | undefined>;
}

const drive = { owner, driveType: 'NetDisk' } as const;

const lookalikes: [ContractKey, string, (test: TestSdk) => Promise<Lookalikes>][] = [
  [
    'CalendarAddFolder',
    'calendars of one colleague',
    async ({ service, sdk }) => {
      const colleague = await connectTestSdk(service, colleagueEmail);
      const { calendarSDK } = colleague.sdk;
      const shared = await open(calendarSDK.getCalendarFolderRM());
      const look = { color: '#112233', selected: true };
      const ids = { first: '', second: '' };
      for (const name of ['first', 'second'] as const) {
        unwrap(await shared.createCalendarFolder({ ...look, name }));
        ids[name] = shared.value.folders?.find((folder) => folder.name === name)?.id ?? '';
        const share = { folderId: ids[name], recipientEmails: [owner], permission: '1' } as const;
        unwrap(await calendarSDK.changeFolderShareTo(share));
      }
      colleague.dispose();
      const list = await open(sdk.calendarSDK.getCalendarFolderRM());
      return {
        create: (which) =>
          list.acceptFolderShare({ ...look, owner: colleagueEmail, folderId: ids[which] }),
        async count() {
          await list.reload();
          return list.value.folders?.length;
        },
      };
    },
  ],
  [
    'DriveOperateFiles',
    'files of one name',
    async ({ service, sdk: { driveSDK } }) => {
      const addFolder = (folderName: string) =>
        service.control.fillDrive({ email: owner, folderName, files: 1 });
      const folderId = addFolder('All logs');
      const sources = { first: addFolder('Crane 1'), second: addFolder('Crane 2') };
      return {
        async create(which) {
          const query = { ...drive, parentId: sources[which] };
          const { entries } = (await open(driveSDK.getNetDriveFileListRM(query))).value;
          const fileIdList = entries.map(({ fileId }) => fileId);
          const source = { ...drive, fileIdList, fileNames: entries.map((each) => each.fileName) };
          return driveSDK.copyNetDriveFiles({ source, destination: { ...drive, folderId } });
        },
        count: async () =>
          unwrap(await driveSDK.getNetDriveFolderInfo({ owner, folderId })).subItemCount,
      };
    },
  ],
];

it.each(lookalikes)(
  '%s: tells %s apart when the first one only arrives at the second attempt',
  async (request, _, prepare) => {
    await using test = await startTestSdk();
    const { create, count } = await prepare(test);
    const before = (await count()) ?? 0;
    test.service.control.failNext({ request, failure: { status: 503 } });
    expect((await create('first')).isErr()).toBe(true);
    unwrap(await create('second'));
    unwrap(await create('first'));
    expect(await count()).toBe(before + 2);
  },
);

interface Entries {
  save(name: string, text: string, form: CreationForm): Promise<EitherResult<unknown>>;
  listNames(): Promise<(string | undefined)[]>;
}

const savedByForms: [string, (test: TestSdk) => Entries][] = [
  [
    'contact',
    ({ sdk: { peopleSDK } }) => ({
      save: (name, text, form) =>
        peopleSDK.saveContact(
          { basicInfo: { name, email: `${text}@tugs.example` }, tagIds: [] },
          form,
        ),
      async listNames() {
        const contactListId = ContactsSystemFolderIds.UnGrouped;
        const list = await open(peopleSDK.getContactListRM({ contactListId }));
        await list.reload();
        return list.value.entries.map(({ displayName }) => displayName);
      },
    }),
  ],
  [
    'signature',
    ({ client, sdk: { settingsSDK } }) => ({
      save: (subject, content, form) =>
        settingsSDK.savePersonalSignature(
          { subject, content, isHtml: true, isNewDefault: false, isResponseDefault: false },
          form,
        ),
      listNames: async () =>
        unwrap(await client.request('SettingGeneralGetSignatureExtList', {})).dataList?.map(
          ({ subject }) => subject,
        ) ?? [],
    }),
  ],
  [
    'filter rule',
    ({ client, sdk: { settingsSDK } }) => ({
      save: (name, autoReplyContent, form) =>
        settingsSDK.saveMailFilterRule(
          { name, enabled: true, actions: { setTags: [], autoReplyContent } },
          form,
        ),
      listNames: async () =>
        unwrap(await client.request('SettingsGetMailFilterRules', {})).filters?.map(
          ({ filterName }) => filterName,
        ) ?? [],
    }),
  ],
  [
    'message rule',
    ({ client, sdk: { settingsSDK } }) => ({
      save: (displayName, autoReply, form) =>
        settingsSDK.saveUserMessageRule(
          {
            displayName,
            isEnabled: true,
            flowStage: 'INBOUND',
            actions: { autoReply },
            matchExpression: {
              conjunction: 'AND',
              groups: [{ conjunction: 'AND', conditions: [{ subjectContainsWords: ['Tug'] }] }],
            },
          },
          form,
        ),
      listNames: async () =>
        unwrap(await client.request('SettingsGetUserMessageRules', {})).rules?.map(
          ({ displayName }) => displayName,
        ) ?? [],
    }),
  ],
];

it.each(savedByForms)(
  'changes the %s that a restored form has created, unless another was typed over it',
  async (_, prepare) => {
    await using test = await startTestSdk();
    const { save, listNames } = prepare(test);
    let backup = '';
    const form: CreationForm = {
      backUp: async () => {
        backup = JSON.stringify(form.sent);
      },
    };
    unwrap(await save('Zoe', 'tides', form));
    unwrap(await save('Bob', 'ferries', { sent: JSON.parse(backup) }));
    expect(await listNames()).toEqual(expect.arrayContaining(['Zoe', 'Bob']));
    unwrap(await save('Zoey', 'tides', { sent: JSON.parse(backup) }));
    const names = await listNames();
    expect(names).toEqual(expect.arrayContaining(['Zoey', 'Bob']));
    expect(names).not.toContain('Zoe');
  },
);
