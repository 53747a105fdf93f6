import { MailGroupAuthority } from 'corvane-interface';
import type { ContractKey } from 'corvane-request-routes';
import { sampleEmail as owner, startTestSdk, type TestSdk, unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';

type Create = (sdk: TestSdk['sdk']) => ReturnType<TestSdk['sdk']['groupSDK']['createGroup']>;

const groupEmail = 'tugs@northmere.example';
const mailGroup = {
  ...{ mailGroupName: 'Tugs', mailGroupEmail: groupEmail, authority: MailGroupAuthority.ALL },
  ...{ adminList: [owner], approverList: [], mailGroupWhiteList: [], needApprove: false },
  ...{ contactShare: true, newMemberNotice: false, memberExitNeedApprove: false },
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
    for (const failure of ['badGateway', 'gatewayTimeout'] as const) {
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
