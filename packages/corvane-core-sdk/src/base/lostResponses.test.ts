/*
 * Runs SDK operations against a test service that can be told to fail a given request, and checks
 * that what the SDK reports agrees with what the service has stored. The tables pair a request key
 * with a function that prepares data and returns closures; the tests below each table set up the
 * failure and then call these closures. Preparation has to come first, because a failure set
 * earlier could hit the setup. What is read afterwards comes from the service or a reloaded model,
 * except where a test looks at the model's own state on purpose.
 */
import type { EitherResult } from 'corvane-err-utils';
import { CalendarFolderPermission, MailGroupAuthority, NumericBoolean } from 'corvane-interface';
import type { ContractKey, UserMessageRuleDraft } from 'corvane-request-routes';
import {
  colleagueEmail,
  connectTestSdk,
  sampleEmail,
  startTestSdk,
  type TestSdk,
  unwrap,
} from 'corvane-testing/node';
import { expect, it, onTestFinished } from 'vitest';
import { SystemFolderIds } from '../mail/constants/index.ts';
import { samplePopAccount } from '../settings/testing/samplePopAccount.ts';
import { open } from '../settings/testing/startSettings.ts';

type Sdk = TestSdk['sdk'];

/** A change, and what the service has stored of it. */
interface Case {
  /**
   * The type is borrowed from an operation that resolves to no useful value. Rows whose operation
   * resolves to something else drop it to fit.
   */
  change(): ReturnType<Sdk['groupSDK']['renameGroup']>;
  /**
   * The result is compared between separate SDK instances, so it should hold only what comes out
   * alike in both, such as names or counts.
   */
  read(): Promise<unknown>;
}

const group = { groupName: 'Tugs', groupEmail: 'tugs@northmere.example' };
/**
 * No row creates this mail group. The rows rely on the service having it from the start, with the
 * user as a member and the colleague not yet one.
 */
const planning = 'planning@northmere.example';
/**
 * Names only the colleague, so that saving it takes the administration away from the user.
 */
const newAdministrators = { ...group, groupNewAdministratorsEmails: [colleagueEmail] };
const condition = {
  subject: { operation: 'include', keyword: 'a', caseSensitive: false },
} as const;
const actions = {
  setTags: [],
  autoForwardTargets: [],
  disableOtherRule: false,
  deletePermanently: false,
  markAsRead: true,
};

/**
 * Creates the group at once but only stores `change`, which the test runs later. A caller can
 * therefore prepare more between the two.
 */
async function withGroup({ sdk, client }: TestSdk, change: Case['change']): Promise<Case> {
  unwrap(await sdk.groupSDK.createGroup(group));
  return {
    change,
    // Must also work once the group is gone or closed to the user. The name is then undefined, and
    // a refused list of administrators turns into false instead of throwing, so that the state
    // still can be compared.
    async read() {
      const { dataList = [] } = unwrap(await client.request('GroupGetGroupList', {}));
      const name = dataList.find(({ email }) => email === group.groupEmail)?.name;
      const address = group.groupEmail;
      const list = await client.request('GroupGetAdministratorList', { address });
      return [name, list.isOk() && list.value.dataList?.map(({ email }) => email)];
    },
  };
}

/**
 * The number of members and `isMember` show who has left or joined. The number of applications is
 * needed for a rejection, which settles an application without adding a member.
 */
async function readPlanning({ client }: TestSdk) {
  const parameters = { address: planning, loginEmail: sampleEmail };
  const info = unwrap(await client.request('MailGroupGetMailGroupInfo', parameters));
  return [info.memberNumber, info.isMember, info.applyList.length];
}

/**
 * The service already lists one rule before these two. With x for that rule, the order is x, A, B
 * at first and x, B, A after the move.
 */
async function moveLastRule({ sdk: { settingsSDK } }: TestSdk): Promise<Case> {
  for (const name of ['A', 'B']) {
    const rule = { name, enabled: true, conditions: condition, actions };
    unwrap(await settingsSDK.saveMailFilterRule(rule));
  }
  const list = await open(settingsSDK.getMailFilterRuleListRM());
  // The id is taken once, during preparation. Calling `change` twice therefore moves the same rule
  // twice, and not whichever rule is last by then.
  const filterId = list.value.rules.at(-1)?.id ?? '';
  return {
    change: () => list.move({ filterId, direction: 'UP' }),
    // Array elements are evaluated in order, so the reload has finished before the names are read,
    // and `[1]` picks the names. Other rows use the same form; with the two swapped they would
    // compare outdated data.
    read: async () => [await list.reload(), list.value.rules.map(({ name }) => name)][1],
  };
}

/** A colleague takes over what the user shares. */
async function withColleague(test: TestSdk) {
  // Connects a second account to the same service, so that one side sees what the other has
  // shared. The cleanup waits for the end of the test because the returned SDK is still used by
  // then.
  const colleague = await connectTestSdk(test.service, colleagueEmail);
  onTestFinished(colleague.dispose);
  return colleague.sdk;
}

/**
 * Only the value of a success is dropped. The tests depend on an Err coming through, as they
 * expect one when the service can't be reached.
 */
const ignoreValue = async (change: Promise<EitherResult<unknown>>) =>
  (await change).applyOnOk(() => undefined);

/**
 * The key has to name the request that `change` itself sends, since that is the one made to fail.
 * The preparation runs three times per row, once undisturbed and once for each kind of failure,
 * each time with a new SDK, so it has to build all it needs by itself.
 */
const cases: [ContractKey, string, (test: TestSdk) => Promise<Case>][] = [
  ['SettingsMoveMailFilterRule', 'a moved rule', moveLastRule],
  [
    'SettingsMoveUserMessageRule',
    'a moved rule of the second generation',
    async ({ sdk: { settingsSDK } }) => {
      const conditions = [{ subjectContainsWords: ['a'] }];
      const matchExpression = {
        conjunction: 'AND',
        groups: [{ conjunction: 'AND', conditions }],
      } satisfies UserMessageRuleDraft['matchExpression'];
      for (const displayName of ['A', 'B']) {
        const rule = {
          displayName,
          isEnabled: true,
          matchExpression,
          actions: { markAsRead: true },
        };
        unwrap(await settingsSDK.saveUserMessageRule({ ...rule, flowStage: 'INBOUND' }));
      }
      // Opened after both rules are saved, so that the last entry is B when its id is taken.
      const list = await open(settingsSDK.getUserMessageRuleListRM());
      const ruleId = list.value.rules.at(-1)?.id ?? '';
      return {
        change: () => list.move({ ruleId, direction: 'UP' }),
        read: async () =>
          [await list.reload(), list.value.rules.map(({ displayName }) => displayName)][1],
      };
    },
  ],
  [
    'SettingGeneralDeletePopAccount',
    'a deleted external mailbox',
    async ({ sdk: { settingsSDK } }) => {
      const model = await open(settingsSDK.getPopAccountsRM());
      // The account has to be there before `change` runs, or there would be nothing to delete.
      unwrap(await model.add({ popAccount: samplePopAccount }));
      return {
        change: () => model.delete(samplePopAccount),
        read: async () => [await model.reload(), model.value.popAccounts.length][1],
      };
    },
  ],
  [
    'SettingGeneralUpdatePopRetrieval',
    'a paused external mailbox',
    async ({ sdk: { settingsSDK } }) => {
      const model = await open(settingsSDK.getPopAccountsRM());
      unwrap(await model.add({ popAccount: samplePopAccount }));
      // Must differ from the value in `samplePopAccount`, or the states before and after would be
      // equal and the test would fail.
      const change = { ...samplePopAccount, autoReceive: NumericBoolean.False };
      return {
        change: () => model.updateRetrival(change),
        read: async () => [await model.reload(), model.value.popAccounts[0]?.autoReceive][1],
      };
    },
  ],
  [
    'ContactsUpdateContactFolder',
    'a renamed contact folder',
    async ({ sdk: { peopleSDK } }) => {
      const { id } = unwrap(await peopleSDK.createContactFolder({ folderName: 'Tugs' }));
      const list = await open(peopleSDK.getContactsFoldersRM());
      return {
        change: () => list.updateContactFolder({ id, name: 'Tugboats' }),
        read: async () => [await list.reload(), list.value.dataList.map(({ name }) => name)][1],
      };
    },
  ],
  [
    'CalendarAddFolder',
    'an accepted calendar',
    async (test) => {
      const { calendarSDK } = await withColleague(test);
      const [folderId, recipientEmails] = ['personal', [colleagueEmail]];
      const share = { folderId, recipientEmails, permission: '1' } as const;
      // The owner has to share the calendar before the colleague can accept it. From here on
      // `change` and `read` both belong to the colleague, whose list gains the calendar.
      unwrap(await test.sdk.calendarSDK.changeFolderShareTo(share));
      const list = await open(calendarSDK.getCalendarFolderRM());
      const accepted = { owner: sampleEmail, folderId, color: '#112233', selected: true };
      return {
        change: () => list.acceptFolderShare(accepted),
        read: async () => [await list.reload(), list.value.folders?.map(({ name }) => name)][1],
      };
    },
  ],
  [
    'ContactsAcceptContactFolderShare',
    'an accepted contact folder',
    async (test) => {
      const { peopleSDK } = await withColleague(test);
      const [folderId, emails] = ['1', [colleagueEmail]];
      const share = { folderId, emails, permission: 'read' };
      unwrap(await test.sdk.peopleSDK.changeContactFolderShareTo(share));
      const list = await open(peopleSDK.getContactsFoldersRM());
      // The folder id that the owner shared is passed as `storageTagId` here, together with the
      // owner, in whose account that id is valid.
      const accepted = { owner: sampleEmail, storageTagId: folderId };
      return {
        change: () => ignoreValue(peopleSDK.acceptContactFoldeShare(accepted)),
        read: async () => [await list.reload(), list.value.dataList.map(({ name }) => name)][1],
      };
    },
  ],
  ...(['AccountAddSharedMembers', 'AccountDeleteSharedMembers'] as const).map(
    (key): (typeof cases)[number] => [
      key,
      'a changed delegate',
      async ({ sdk: { settingsSDK }, email: userIdOrEmail }) => {
        const member = { value: colleagueEmail, type: 'USER' };
        const grant = { ...member, relationships: ['SEND_AS'] } as const;
        const add = () => settingsSDK.addSharedMembers({ userIdOrEmail, members: [grant] });
        const isAddition = key === 'AccountAddSharedMembers';
        // A removal needs a delegate to remove. For the addition, the same call here would already
        // bring about the final state, and nothing would change later.
        if (!isAddition) unwrap(await add());
        return {
          change: isAddition
            ? add
            : () => settingsSDK.deleteSharedMembers({ userIdOrEmail, members: [member] }),
          read: async () => unwrap(await settingsSDK.listSharedMembers({ userIdOrEmail })),
        };
      },
    ],
  ),
  [
    'AccountAcceptSelfServiceDelegate',
    'accepted access to a mailbox',
    async (test) => {
      const { settingsSDK } = await withColleague(test);
      const [userIdOrEmail, value] = [sampleEmail, colleagueEmail];
      const grant = { value, type: 'USER', relationships: ['SEND_AS'] } as const;
      // The confirmation keeps the grant open until the colleague accepts it, so that accepting
      // makes a visible difference.
      const invitation = { userIdOrEmail, members: [grant], requireConfirmation: true };
      unwrap(await test.sdk.settingsSDK.addSharedMembers(invitation));
      const offer = { ownerEmail: sampleEmail, memberEmail: colleagueEmail };
      return {
        change: () => settingsSDK.acceptDelegation(offer),
        // Read through the owner's SDK, although the colleague accepts: the delegates are listed
        // for the owner's mailbox.
        read: async () => unwrap(await test.sdk.settingsSDK.listSharedMembers({ userIdOrEmail })),
      };
    },
  ],
  [
    'MigrateUpdateMigrationTaskV2',
    'a started migration',
    async ({ service, sdk: { settingsSDK }, email }) => {
      const sourceAccount = 'old@postbox.example';
      const statusCode = 'WAIT_FOR_PASSWORD';
      // Puts the task straight into the service, already waiting for the password that `change`
      // supplies.
      const id = service.control.addMigrationTask({ email, sourceAccount, statusCode });
      const list = await open(settingsSDK.getMigrationListV2RM());
      return {
        change: () => settingsSDK.updateMigrationTaskV2({ id, sourcePassword: 'source-secret' }),
        async read() {
          await list.reload();
          // Only tells whether the task still waits: true before the change and false after it.
          // Which status follows doesn't matter to the comparison.
          return list.value.tasks.find((task) => task.id === id)?.statusCode === statusCode;
        },
      };
    },
  ],
  [
    'NavigateRemoveFolder',
    'a removed mail folder',
    async ({ sdk: { mailSDK } }) => {
      const navigation = await open(mailSDK.getNavigationRM());
      unwrap(await navigation.createFolder({ name: 'Tugs', parentFolderId: '' }));
      // Looks the folder up anew at each call, since a reload may replace the list. After the
      // removal it finds nothing, and `read` gives undefined instead of 'Tugs'.
      const find = () => navigation.value.folders.find(({ name }) => name === 'Tugs');
      const folderId = find()?.id ?? '';
      return {
        change: () => mailSDK.removeFolder({ folderId }),
        read: async () => [await navigation.reloadFolderAndTag(), find()?.name][1],
      };
    },
  ],
  ...(['ContactsAddVipContact', 'ContactsRemoveVipContacts'] as const).map(
    (key): (typeof cases)[number] => [
      key,
      'a clicked star',
      async ({ sdk: { peopleSDK } }) => {
        const emails = ['tugs@northmere.example'];
        const list = await open(peopleSDK.getVipContactListRM());
        const isAddition = key === 'ContactsAddVipContact';
        // The star has to be set before it can be removed. The addition starts without it, so that
        // its own request makes the difference.
        if (!isAddition) unwrap(await peopleSDK.addVipContact({ emails }));
        return {
          change: () => peopleSDK[isAddition ? 'addVipContact' : 'removeVipContacts']({ emails }),
          read: async () =>
            [await list.reload(), list.value.entries.map(({ displayEmail }) => displayEmail)][1],
        };
      },
    ],
  ),
  [
    'SettingsV2UpdateSettings',
    'a setting',
    async ({ sdk: { settingsSDK } }) => ({
      // Works as a case only as long as 'COMPACT' isn't what the service starts with.
      change: () => settingsSDK.settingsV2.update({ pageDensity: 'COMPACT' }),
      read: async () => unwrap(await settingsSDK.settingsV2.get(['pageDensity'])),
    }),
  ],
  ...(['NavigateChangeFolderOrder', 'NavigateClearFolder'] as const).map(
    (key): (typeof cases)[number] => [
      key,
      'a moved or emptied folder',
      async ({ sdk: { mailSDK } }) => {
        const navigation = await open(mailSDK.getNavigationRM());
        // Emptying a folder shows only if it held mail, so the row looks for one with a count
        // above zero. System folders are left out, as this folder is also to be moved.
        const isFilled = ({ isSystem, totalCount }: (typeof navigation.value.folders)[number]) =>
          !isSystem && totalCount > 0;
        const folderId = navigation.value.folders.find(isFilled)?.id ?? '';
        return {
          change: () =>
            key === 'NavigateClearFolder'
              ? mailSDK.clearFolder({ folderId })
              : navigation.moveFolder({ folderId }),
          // One reading serves both operations: the count reveals an emptied folder, and the order
          // of the names a moved one. The reload stands first so that the entries after it are
          // read from fresh data; its own result stays in the comparison.
          read: async () => [
            await navigation.reloadFolderAndTag(),
            navigation.value.foldersIdMap[folderId]?.totalCount,
            navigation.value.folders.map(({ name }) => name),
          ],
        };
      },
    ],
  ),
  ...(['approve', 'delete'] as const).map((operationType): (typeof cases)[number] => [
    'MailOperateMailAuditItems',
    `a review: ${operationType}`,
    async ({ sdk: { mailSDK } }) => {
      const mailIds = [operationType === 'delete' ? 'held-4' : 'held-1'];
      // Both lists are watched, so that a decision shows up whether it takes the mail out of the
      // pending ones, adds it to the resolved ones, or both.
      const lists = (['pending', 'resolved'] as const).map(mailSDK.getMailAuditListRM);
      await Promise.all(lists.map(open));
      return {
        change: async () =>
          (await mailSDK.operateMailAuditItems({ mailIds, operationType })).applyOnOk(
            () => undefined,
          ),
        async read() {
          await Promise.all(lists.map((list) => list.reload()));
          return lists.map(({ value }) => value.items.map(({ mailId }) => mailId));
        },
      };
    },
  ]),
  [
    'UpdateMailTemplate',
    'a written template',
    async ({ sdk: { templateSDK } }) => {
      const draft = { type: 'personal', message: {} } as const;
      const { id = '' } = unwrap(await templateSDK.createTemplateDraftByContent(draft));
      return {
        change: () =>
          ignoreValue(templateSDK.updateTemplate({ id, name: 'Tugs', message: { body: 'Hello' } })),
        // Each run creates its own draft with its own id, so only the message is compared. It goes
        // from empty to one with a body.
        read: async () => unwrap(await templateSDK.getTemplateDetail({ id })).message,
      };
    },
  ],
  [
    'SettingsSaveMailFilterRule',
    'a changed rule',
    async ({ sdk: { settingsSDK } }) => {
      const rule = { name: 'A', enabled: true, conditions: condition, actions };
      const { id } = unwrap(await settingsSDK.saveMailFilterRule(rule));
      const list = await open(settingsSDK.getMailFilterRuleListRM());
      return {
        // The id makes this a change of the rule saved above. Without it, as in the setup, a
        // second rule would be added, and the names would end in A, B instead of B.
        change: () => ignoreValue(settingsSDK.saveMailFilterRule({ ...rule, id, name: 'B' })),
        read: async () => [await list.reload(), list.value.rules.map(({ name }) => name)][1],
      };
    },
  ],
  [
    'SettingGeneralSaveSignatureExt',
    'a changed signature',
    async ({ client, sdk: { settingsSDK } }) => {
      const signature = { subject: 'A', isHtml: false, content: 'Tugs' };
      // `changes` is spread last, so that it can override the defaults given before it. Saving
      // without an id creates the signature, and saving with one changes it.
      const save = (changes: object) =>
        settingsSDK.savePersonalSignature({
          ...signature,
          isNewDefault: false,
          isResponseDefault: false,
          ...changes,
        });
      unwrap(await save({}));
      const read = async () => {
        const { dataList = [] } = unwrap(
          await client.request('SettingGeneralGetSignatureExtList', {}),
        );
        // The change leaves the subject as it is and only makes the signature a default, so the
        // subject alone would look the same before and after.
        return dataList.map(({ subject, defaultTypeSet }) => [subject, defaultTypeSet]);
      };
      const { dataList = [] } = unwrap(
        await client.request('SettingGeneralGetSignatureExtList', {}),
      );
      // The id is looked up by the subject, which therefore has to be unique among the signatures.
      const id = dataList.find(({ subject }) => subject === 'A')?.id;
      return { change: () => save({ id, isNewDefault: true }), read };
    },
  ],
  [
    'GroupSaveGroup',
    'a renamed group',
    (test) =>
      withGroup(test, () => test.sdk.groupSDK.renameGroup({ ...group, groupNewName: 'Tugboats' })),
  ],
  [
    'GroupSaveGroup',
    'a group that others administer now',
    (test) =>
      withGroup(test, () => test.sdk.groupSDK.updateGroupAdministratorList(newAdministrators)),
  ],
  [
    'GroupExitGroupForMember',
    'a group that the user has left',
    async (test) => {
      // This only creates the group and stores the exit. The colleague takes over the
      // administration on the next line, before the user leaves.
      const left = await withGroup(test, () => test.sdk.groupSDK.exitGroupForMember(group));
      unwrap(await test.sdk.groupSDK.updateGroupAdministratorList(newAdministrators));
      return left;
    },
  ],
  [
    'GroupDeleteGroup',
    'a deleted group',
    (test) => withGroup(test, () => test.sdk.groupSDK.deleteGroup(group)),
  ],
  [
    'MailGroupRemoveMailGroupMembers',
    'a removed member',
    async (test) => {
      // The user is the member removed here, which is why `isMember` changes along with the number
      // of members.
      const change = { mailGroupEmail: planning, memberEmails: [sampleEmail] };
      return {
        change: () => test.sdk.peopleSDK.removeMailGroupMembers(change),
        read: () => readPlanning(test),
      };
    },
  ],
  [
    'MailGroupUpdateMailGroup',
    'a mail group that others administer now',
    async ({ sdk: { peopleSDK }, client }) => {
      // The operation takes the settings as a whole, but `read` looks only at the administrators.
      // Of these values, `adminList` is the one that the comparison depends on.
      const settings = {
        mailGroupName: 'Planning',
        mailGroupEmail: planning,
        authority: MailGroupAuthority.ALL,
        needApprove: false,
        newMemberNotice: false,
        contactShare: true,
        memberExitNeedApprove: false,
        mailGroupWhiteList: [],
        approverList: [],
        adminList: [colleagueEmail],
      };
      const key = 'MailGroupGetAllMailGroupAdminsAndApprovers';
      return {
        change: () => peopleSDK.updateMailGroupSettings(settings),
        read: async () => unwrap(await client.request(key, { address: planning })).admins,
      };
    },
  ],
  [
    'MailGroupApplyMailGroup',
    'a member who has left',
    async (test) => {
      // Ends in the same state as removing the user from the group, but through another request,
      // which needs its own way to find out what has happened.
      const change = { groupEmail: planning, actionType: 'exit' } as const;
      return {
        change: () => test.sdk.peopleSDK.applyMailGroupMember(change),
        read: () => readPlanning(test),
      };
    },
  ],
  ...[true, false].map((approve): (typeof cases)[number] => [
    'MailGroupAuditMailGroupMember',
    approve ? 'an approved application' : 'a rejected application',
    async (test) => {
      // The colleague is needed only to send the application, which the service keeps. The
      // connection can therefore be closed before the decision, unlike in `withColleague`.
      const other = await connectTestSdk(test.service, colleagueEmail);
      const application = { groupEmail: planning, actionType: 'join' } as const;
      unwrap(await other.sdk.peopleSDK.applyMailGroupMember(application));
      other.dispose();
      const decision = { mailGroupEmail: planning, targetUserEmail: colleagueEmail, approve };
      return {
        // `isExit` is false because the application to decide on is one to join. It comes last, as
        // `decision` is the same for `approve` and its opposite apart from that flag's value.
        change: async () =>
          (await test.sdk.peopleSDK.auditMailGroupMember({ ...decision, isExit: false })).applyOnOk(
            () => undefined,
          ),
        read: () => readPlanning(test),
      };
    },
  ]),
];

// First makes the change without any failure, as the model for what the service should hold. Then
// checks two things for each kind of lost response: a change that never arrived is reported as
// failed, and one that did arrive as made.
it.each(cases)('%s: reports %s if only the response is missing', async (request, _, prepare) => {
  // Stays open until the whole test ends, because `wanted.read()` is still called inside the loop.
  await using undisturbed = await startTestSdk();
  const wanted = await prepare(undisturbed);
  unwrap(await wanted.change());

  for (const failure of ['badGateway', 'emptyResponse'] as const) {
    // A new SDK for each failure, since the round before has already made the change in its own.
    await using test = await startTestSdk();
    const { control } = test.service;
    const { change, read } = await prepare(test);
    const before = await read();
    // These never get as far as the service.
    control.failNext({ request, failure: { status: 503 }, times: 3 });
    // The three failures have to cover all attempts of the operation. If one more got through, the
    // change would succeed and this would fail.
    expect((await change()).isErr()).toBe(true);
    control.reset({});
    // A reported failure must be true as well: nothing of the change may have reached the service.
    expect(await read()).toEqual(before);

    control.failNext({ request, failure });
    // The same closure again, but now the service makes the change and only the answer is spoilt.
    // `unwrap` demands a success in spite of that.
    unwrap(await change());
    const after = await read();
    // Guards the case itself. If `read` missed the effect of the change, the next comparison could
    // pass without proving anything.
    expect(after).not.toEqual(before);
    // Also catches a change made twice. Moving B up once turns x, A, B into x, B, A, whereas a
    // second move would put B before x.
    expect(after).toEqual(await wanted.read());
  }
});

it('tells two moves of a rule apart when the first one never arrives', async () => {
  await using test = await startTestSdk();
  const { change, read } = await moveLastRule(test);
  const request = 'SettingsMoveMailFilterRule';
  test.service.control.failNext({ request, failure: { status: 503 } });
  // Both moves start before either has finished. The failure is used up by the first request, so
  // the second move goes through.
  const moves = await Promise.all([change(), change()]);
  // `Promise.all` keeps the order of its arguments. The first move must not take the effect of the
  // second for its own, although the rule did go up by one place.
  expect(moves.map((move) => move.isOk())).toEqual([false, true]);
  // One step up from x, A, B. If both moves had been made, B would stand before x.
  expect(await read()).toEqual([expect.anything(), 'B', 'A']);
});

it('shows a moved rule in its place although the list is refreshed before the move is confirmed', async () => {
  await using test = await startTestSdk();
  const { settingsSDK } = test.sdk;
  for (const name of ['A', 'B', 'C']) {
    const rule = { name, enabled: true, conditions: condition, actions };
    unwrap(await settingsSDK.saveMailFilterRule(rule));
  }
  const list = await open(settingsSDK.getMailFilterRuleListRM());
  // Reads the model as it is, without a reload, because the test is about what the list shows by
  // itself.
  const names = () => list.value.rules.map(({ name }) => name);
  const { control } = test.service;
  control.failNext({ request: 'SettingsMoveMailFilterRule', failure: 'badGateway' });
  const look = { request: 'SettingsGetMailFilterRules', failure: { status: 503 } } as const;
  // The next two requests for the rules fail as well, which puts off the moment when a look at
  // them can confirm the move.
  control.failNext({ ...look, times: 2 });
  unwrap(await list.move({ filterId: list.value.rules.at(-1)?.id ?? '', direction: 'UP' }));
  // From x, A, B, C the service makes x, A, C, B. Applying the move once more to a list that
  // already has this order would show x, C, A, B.
  expect(names()).toEqual([expect.anything(), 'A', 'C', 'B']);
});

/** What others learn of. */
const messages: [ContractKey, (test: TestSdk) => Promise<Case['change']>][] = [
  [
    'MMSSaveMimeItem',
    async ({ sdk: { calendarSDK } }) => {
      // Here and in the rows below, the preparation returns the sending as a closure. Both
      // attempts of the test thus carry the same parameters and can be recognized as the same
      // message.
      const eventId = 'quay-4-planning@northmere.example';
      const reply = { needNotify: true, replyActionType: 'TENTATIVE' } as const;
      return () => ignoreValue(calendarSDK.replyCalendarEvent(eventId, reply));
    },
  ],
  [
    'CalendarSaveCalendarEvent',
    async ({ sdk: { calendarSDK } }) =>
      () =>
        calendarSDK.cancelMeeting({ primaryId: 'stand-up' }),
  ],
  [
    'MailGroupApplyMailGroup',
    async ({ sdk: { peopleSDK } }) =>
      () =>
        peopleSDK.applyMailGroupMember({ groupEmail: planning, actionType: 'exit' }),
  ],
  [
    'CreateRecallMailTask',
    async ({ sdk: { mailSDK }, client }) => {
      // Recalling needs a mail that was really sent, so the row takes the first one from the
      // folder of sent mails. The query is passed as JSON text, and one result is enough.
      const query = JSON.stringify({ folderId: SystemFolderIds.sentitems });
      const list = await client.request('MailQueryMailList', { query, offset: 0, length: 1 });
      const mailId = unwrap(list).dataList?.[0]?.mailId ?? '';
      return () => mailSDK.recallMail({ mailId });
    },
  ],
];

it.each(messages)(
  '%s: is sent once, although the user tries again after a timeout',
  async (request, prepare) => {
    await using test = await startTestSdk();
    const send = await prepare(test);
    test.service.control.failNext({ request, failure: 'gatewayTimeout' });
    // Unlike the changes above, this one is reported as failed after the timeout, which leaves it
    // to the user to try again.
    expect((await send()).isErr()).toBe(true);
    unwrap(await send());
    // The second attempt succeeded without another request of this kind, so it must have found
    // that the first had reached the service. Sending again would notify others twice.
    expect(test.sent(request)).toHaveLength(1);
  },
);

/** Gives something a name, or moves it into the folder of that name. */
type Rename = (name: string) => ReturnType<Case['change']>;

/**
 * The test calls `rename` with 'First' and 'Second' and expects `read` to return the latter. Rows
 * that deal with something other than names have to translate between the two.
 */
const renames: [ContractKey, (test: TestSdk) => Promise<{ rename: Rename; read: Case['read'] }>][] =
  [
    [
      'NavigateRenameFolder',
      async ({ sdk: { mailSDK } }) => {
        const navigation = await open(mailSDK.getNavigationRM());
        return {
          // The folder '101' isn't created here; the service has to bring it along.
          rename: (name) => navigation.renameFolder({ folderId: '101', name }),
          read: async () =>
            [await navigation.reloadFolderAndTag(), navigation.value.foldersIdMap['101']?.name][1],
        };
      },
    ],
    [
      'NavigateRenameTag',
      async ({ sdk: { mailSDK } }) => {
        const navigation = await open(mailSDK.getNavigationRM());
        const { id: tagId } = unwrap(await mailSDK.createTag({ name: 'Tugs', color: '#112233' }));
        return {
          rename: (name) => mailSDK.renameTag({ tagId, name }),
          read: async () =>
            [await navigation.reloadFolderAndTag(), navigation.value.tagsIdMap[tagId]?.name][1],
        };
      },
    ],
    [
      'ContactsUpdateContactFolder',
      async ({ sdk: { peopleSDK } }) => {
        const { id } = unwrap(await peopleSDK.createContactFolder({ folderName: 'Tugs' }));
        const list = await open(peopleSDK.getContactsFoldersRM());
        return {
          rename: (name) => list.updateContactFolder({ id, name }),
          // Takes the last folder of the list to be the one just created.
          read: async () => [await list.reload(), list.value.dataList.at(-1)?.name][1],
        };
      },
    ],
    [
      'SettingGeneralUpdatePopAccount',
      async ({ sdk: { settingsSDK } }) => {
        const model = await open(settingsSDK.getPopAccountsRM());
        unwrap(await model.add({ popAccount: samplePopAccount }));
        // An external mailbox has no name to change here, so 'First' stands for the account as it
        // was added and 'Second' for the paused one. The two go through different operations, so
        // their order has to hold across both. `read` turns the stored flag back into these names.
        const paused = { ...samplePopAccount, autoReceive: NumericBoolean.False };
        return {
          rename: (name) =>
            name === 'First'
              ? model.update({ popAccount: samplePopAccount })
              : model.updateRetrival(paused),
          async read() {
            await model.reload();
            return model.value.popAccounts[0]?.autoReceive === '0' ? 'Second' : 'First';
          },
        };
      },
    ],
    [
      'GroupSaveGroup',
      async (test) => {
        const rename: Rename = (groupNewName) =>
          test.sdk.groupSDK.renameGroup({ ...group, groupNewName });
        // Only `read` is taken from here. The change is passed because `withGroup` asks for one,
        // and it isn't called.
        const { read } = await withGroup(test, () => rename(''));
        // `read` returns the name and the administrators as one value of unknown type. Wrapping it
        // in an array and flattening that by one level gives the name as the first element.
        return { rename, read: async () => [await read()].flat()[0] };
      },
    ],
    [
      'SettingsV2UpdateSettings',
      async ({ sdk: { settingsSDK } }) => ({
        rename: (attachmentPosition) => settingsSDK.settingsV2.update({ attachmentPosition }),
        read: async () =>
          unwrap(await settingsSDK.settingsV2.get(['attachmentPosition'])).attachmentPosition,
      }),
    ],
    [
      'NavigateChangeFolderOrder',
      async ({ sdk: { mailSDK } }) => {
        const navigation = await open(mailSDK.getNavigationRM());
        const find = (wanted: string) =>
          navigation.value.folders.find(({ name }) => name === wanted);
        // Two folders serve as destinations and the third is the one to move. They are created one
        // after the other, each awaited.
        for (const name of ['First', 'Second', 'Moved']) {
          unwrap(await navigation.createFolder({ name, parentFolderId: '' }));
        }
        return {
          rename: (name) =>
            navigation.moveFolder({
              folderId: find('Moved')?.id ?? '',
              newParentFolderId: find(name)?.id,
            }),
          async read() {
            await navigation.reloadFolderAndTag();
            // Follows the parent id of the moved folder to the name of that parent, so a move into
            // 'Second' reads as 'Second'.
            return navigation.value.foldersIdMap[find('Moved')?.parentId ?? '']?.name;
          },
        };
      },
    ],
    [
      'DriveOperateFiles',
      async ({ service, sdk: { driveSDK } }) => {
        const drive = { owner: sampleEmail, driveType: 'NetDisk' } as const;
        const addFolder = (folderName: string) =>
          service.control.fillDrive({ email: sampleEmail, folderName, files: 1 });
        // Keeps the id of each destination under its name, since the move asks for an id while the
        // test passes names.
        const folderIds = new Map(['First', 'Second'].map((name) => [name, addFolder(name)]));
        const folderId = addFolder('Moved');
        const source = { ...drive, fileIdList: [folderId], fileNames: ['Moved'] };
        return {
          rename: (name) =>
            driveSDK.moveNetDriveFiles({
              source,
              destination: { ...drive, folderId: folderIds.get(name) ?? '' },
            }),
          // The path ends with the folder itself, so its parent is the last but one: for a path
          // ending in Second, Moved this gives 'Second'.
          read: async () =>
            unwrap(await driveSDK.getNetDriveFolderPath({ ...drive, folderId })).at(-2)?.name,
        };
      },
    ],
  ];

it.each(renames)(
  '%s: keeps the latest name or place when the response to the one before gets lost',
  async (request, prepare) => {
    await using test = await startTestSdk();
    const { rename, read } = await prepare(test);
    test.service.control.failNext({ request, failure: 'badGateway' });
    // Both start at once, and the first loses its response after the service has made the change.
    // If it were simply sent again after the second, 'First' would win. Both have to report
    // success all the same.
    for (const renamed of await Promise.all([rename('First'), rename('Second')])) unwrap(renamed);
    expect(await read()).toBe('Second');
  },
);

/** Grants a colleague access or withdraws it, and lists whom the service has granted access. */
interface Access {
  /**
   * Granting and withdrawing go through one function, so that the test can start both in a given
   * order.
   */
  change(isGranted: boolean): Promise<EitherResult<unknown>>;
  read(): Promise<readonly unknown[] | undefined>;
}

const accesses: [ContractKey, (test: TestSdk) => Promise<Access>][] = [
  [
    'CalendarFolderChangeShareTo',
    async ({ sdk: { calendarSDK } }) => {
      const list = await open(calendarSDK.getCalendarFolderRM());
      const { CalendarReadOnly, Forbidden } = CalendarFolderPermission;
      const share = { folderId: 'personal', recipientEmails: [colleagueEmail] };
      return {
        // There is no separate operation to withdraw access; sharing with the permission
        // `Forbidden` does it.
        change: (isGranted) =>
          calendarSDK.changeFolderShareTo({
            ...share,
            permission: isGranted ? CalendarReadOnly : Forbidden,
          }),
        async read() {
          await list.reload();
          return list.value.folders?.find(({ id }) => id === share.folderId)?.shareACLList;
        },
      };
    },
  ],
  [
    'ContactsChangeContactFolderShareTo',
    async ({ sdk: { peopleSDK } }) => {
      const list = await open(peopleSDK.getContactsFoldersRM());
      const share = { folderId: '1', emails: [colleagueEmail] };
      return {
        // Here '-' is the permission that withdraws the access again.
        change: (isGranted) =>
          peopleSDK.changeContactFolderShareTo({ ...share, permission: isGranted ? 'read' : '-' }),
        async read() {
          await list.reload();
          return list.value.dataList.find(({ id }) => id === share.folderId)?.shareACLList;
        },
      };
    },
  ],
  [
    'DriveShareFile',
    async ({ sdk: { driveSDK } }) => {
      const drive = { owner: sampleEmail, driveType: 'NetDisk', parentId: '/#user/' } as const;
      const list = await open(driveSDK.getNetDriveFileListRM(drive));
      // Takes the first entry of the folder, which has to exist and must not be shared with the
      // colleague yet.
      const file = { owner: sampleEmail, fileId: list.value.entries[0]?.fileId ?? '' };
      const share = { ...file, recipientsEmails: [colleagueEmail] };
      return {
        change: (isGranted) =>
          driveSDK[isGranted ? 'shareNetDriveFile' : 'unshareNetDriveFile'](share),
        read: async () => unwrap(await driveSDK.getNetDriveFileInfo(file)).shareInfo.recipientList,
      };
    },
  ],
];

it.each(accesses)(
  '%s: access stays withdrawn when the response to its grant gets lost',
  async (request, prepare) => {
    await using test = await startTestSdk();
    const { change, read } = await prepare(test);
    const before = await read();
    // Granted once without any failure, to prove that `read` notices the access. Otherwise the
    // last comparison could pass with a reading that never changes.
    unwrap(await change(true));
    expect(await read()).not.toEqual(before);
    test.service.control.failNext({ request, failure: 'badGateway' });
    // The grant comes first and loses its response, then the withdrawal follows. A grant sent
    // again after it would give the colleague access that the user has just taken away.
    for (const changed of await Promise.all([change(true), change(false)])) unwrap(changed);
    expect(await read()).toEqual(before);
  },
);

/** Undoes something that exists, and makes it anew. */
type Remake = { undo: Case['change']; redo: Case['change']; read: Case['read'] };

const remakes: [ContractKey, (test: TestSdk) => Promise<Remake>][] = [
  [
    'AccountDeleteSharedMembers',
    async ({ sdk: { settingsSDK }, email: userIdOrEmail }) => {
      const member = { value: colleagueEmail, type: 'USER' };
      const members = [{ ...member, relationships: ['SEND_AS'] as const }];
      const redo = () => settingsSDK.addSharedMembers({ userIdOrEmail, members });
      // The grant has to exist before the test begins, as `undo` comes first. It is also the state
      // that the test expects in the end.
      unwrap(await redo());
      return {
        undo: () => settingsSDK.deleteSharedMembers({ userIdOrEmail, members: [member] }),
        redo,
        read: async () => unwrap(await settingsSDK.listSharedMembers({ userIdOrEmail })),
      };
    },
  ],
  [
    'SettingsUpdateMailFilterRuleStatus',
    async ({ sdk: { settingsSDK } }) => {
      const rule = { name: 'A', enabled: true, conditions: condition, actions };
      const { id } = unwrap(await settingsSDK.saveMailFilterRule(rule));
      const list = await open(settingsSDK.getMailFilterRuleListRM());
      return {
        undo: () => settingsSDK.updateMailFilterRuleEnableStatus({ id, enabled: false }),
        // Saves the whole rule, with `enabled` set to true, whereas `undo` sends only the status.
        // Two different requests thus write the same field, and their order has to be kept between
        // them.
        redo: () => ignoreValue(settingsSDK.saveMailFilterRule({ ...rule, id })),
        read: async () => [await list.reload(), list.value.rules.map(({ enabled }) => enabled)][1],
      };
    },
  ],
  [
    'SettingsSwitchUserMessageRule',
    async ({ sdk: { settingsSDK } }) => {
      const rule: UserMessageRuleDraft = {
        displayName: 'A',
        isEnabled: true,
        flowStage: 'INBOUND',
        matchExpression: { conjunction: 'ALWAYS' },
        actions: { markAsRead: true },
      };
      const { id } = unwrap(await settingsSDK.saveUserMessageRule(rule));
      const list = await open(settingsSDK.getUserMessageRuleListRM());
      return {
        // Switches off the rule that `redo` saves again as enabled, so here, too, two operations
        // write one flag.
        undo: () => settingsSDK.switchUserMessageRule(id, false),
        redo: () => ignoreValue(settingsSDK.saveUserMessageRule({ ...rule, id })),
        read: async () =>
          [await list.reload(), list.value.rules.map(({ isEnabled }) => isEnabled)][1],
      };
    },
  ],
];

it.each(remakes)(
  '%s: what is made anew stays, although the request before it is sent again',
  async (request, prepare) => {
    await using test = await startTestSdk();
    const { undo, redo, read } = await prepare(test);
    const before = await read();
    test.service.control.failNext({ request, failure: 'badGateway' });
    // `undo` is the one whose response gets lost. If its repetition reached the service after
    // `redo`, it would undo what was just made anew.
    for (const changed of await Promise.all([undo(), redo()])) unwrap(changed);
    // Undoing and making anew cancel each other out, so the state has to be the one from before.
    expect(await read()).toEqual(before);
  },
);
