/*
 * Exercises the settings SDK end to end against a test service, judging most settings by their
 * effect: where a mail lands, who gets a reply, whether a delegate can send, what a URL serves.
 * Each test starts a fresh service with two colleagues' accounts through startSettings. Failures
 * are provoked with failNext or with bad input, and the models must then still show the last
 * accepted state.
 */
import { unwrap, whenLoaded } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { buildInternetCalendarUrl } from './internetCalendar/buildInternetCalendarUrl.ts';
import { errorCodeOf, findMails, open, sendMail, startSettings } from './testing/startSettings.ts';

it('filters spam by the sender lists and the level, and deletes it on request', async () => {
  const { settings, receive } = await startSettings();
  unwrap(await settings.addBlackList('outside.example'));
  unwrap(await settings.addWhiteList('friend@outside.example'));
  // Yields undefined when no mail is found, which is how the deletion of spam shows below.
  const folderOf = async (...mail: Parameters<typeof receive>) =>
    (await receive(...mail))?.folderId;
  // The single address on the white list beats its domain on the black list. The free gift from an
  // unlisted sender still arrives in the same folder as allowed mail at the initial level.
  expect([
    await folderOf('Blocked'),
    await folderOf('Allowed', 'friend@outside.example'),
    await folderOf('A free gift', 'a@b.example'),
  ]).toEqual(['3', '2', '2']);

  const antiSpam = await open(settings.getAntiSpamSettingsRM());
  unwrap(
    await antiSpam.setAntiSpam({
      antiSpamLevel: '2',
      spamAction: 'delete',
      reportSpamOfLastDay: false,
    }),
  );
  // Under the new settings both the blocked sender's mail and the free gift are gone instead of
  // being filed.
  expect([
    await folderOf('Blocked again'),
    await folderOf('Another free gift', 'a@b.example'),
  ]).toEqual([undefined, undefined]);
});

it('replies automatically once per sender, without a loop between two absent colleagues', async () => {
  const { clara, jonas, settings, jonasSettings, control, receive } = await startSettings();
  const away = {
    enabled: true,
    autoReplyContent: 'Away',
    autoReplyBegin: 0,
    autoReplyEnd: Date.now() + 3_600_000,
    onlyReplyToContacts: true,
  };
  // The end of 0 equals the beginning of 0, which the model refuses before it sends anything.
  expect(
    errorCodeOf(await settings.getAutoReplyRM().enableAutoReply({ ...away, autoReplyEnd: 0 })),
  ).toMatch(/ENDTIME_IS_EARLIER/);
  for (const sdk of [settings, jonasSettings])
    unwrap(await sdk.getAutoReplyRM().enableAutoReply(away));
  // Two mails from the same colleague must produce one reply, as the first expectation below
  // checks.
  for (const _ of [1, 2]) unwrap(await sendMail(jonas, clara.email, 'Lunch'));
  await receive('From a stranger');

  expect(await findMails(jonas, 'Automatic reply: Lunch')).toHaveLength(1);
  // A reply to a reply would carry the prefix twice, so this subject reveals a loop.
  expect(await findMails(clara, 'Automatic reply: Automatic reply: Lunch')).toEqual([]);
  // The stranger is not a contact, so onlyReplyToContacts must keep any reply from going outside.
  expect(control.readOutsideMails({})).toEqual([]);
});

it('lets a delegate send with exactly the rights given', async () => {
  const { clara, jonas, settings } = await startSettings();
  const member = { value: jonas.email, type: 'USER' };
  // With email set to false the relationship stays but sending by email is withdrawn, which
  // separates the two conditions.
  const grant = (relationships: ('LOGIN' | 'SEND_AS' | 'SEND_ON_BEHALF')[], email = true) => ({
    userIdOrEmail: clara.email,
    members: [{ ...member, relationships, sendMimeType: { email } }],
  });
  // Sends from the delegate in the owner's name and reports the outcome. A delivered mail counts
  // as 'on behalf' if its details mention the delegate's address anywhere, and as 'as owner'
  // otherwise.
  async function trySending(subject: string) {
    if ((await sendMail(jonas, clara.email, subject, clara.email)).isErr()) return 'refused';
    const mailId = (await findMails(clara, subject))[0]?.mailId ?? '';
    const detail = unwrap(await clara.sdk.mailSDK.getMailDetailAsync({ mailId }));
    return JSON.stringify(detail).includes(jonas.email) ? 'on behalf' : 'as owner';
  }

  unwrap(
    await settings.addSharedMembers({ ...grant(['SEND_ON_BEHALF']), requireConfirmation: true }),
  );
  expect(await trySending('Pending')).toBe('refused');
  // The right was given with requireConfirmation, so it takes effect only when the delegate
  // accepts it.
  unwrap(
    await jonas.client.request('AccountAcceptSelfServiceDelegate', {
      ownerEmail: clara.email,
      memberEmail: jonas.email,
    }),
  );
  expect(await trySending('Accepted')).toBe('on behalf');
  // Each row replaces the rights of the row before. SEND_AS works only together with the email
  // flag, and LOGIN alone does not include sending.
  for (const [changed, expected] of [
    [grant(['SEND_AS']), 'as owner'],
    [grant(['SEND_AS'], false), 'refused'],
    [grant(['LOGIN']), 'refused'],
  ] as const) {
    unwrap(await settings.updateSharedMembers(changed));
    // Two rows share the subject "Changed refused", which causes no mix-up because a refused
    // attempt returns before any search by subject.
    expect(await trySending(`Changed ${expected}`)).toBe(expected);
  }
  // The delegate must not be able to widen the rights to someone else's mailbox.
  expect((await jonas.sdk.settingsSDK.updateSharedMembers(grant(['SEND_AS']))).isErr()).toBe(true);
  unwrap(await settings.deleteSharedMembers({ userIdOrEmail: clara.email, members: [member] }));
  expect(
    unwrap(await jonas.sdk.settingsSDK.listSharedWithMe({ userIdOrEmail: jonas.email })).targets,
  ).toEqual([]);
});

it('publishes the calendar under one URL at a time, and keeps showing it if closing fails', async () => {
  const { settings, failNext } = await startSettings();
  const model = settings.getInternetCalendarRM();
  // Before the first load the model cannot know whether a calendar is published, so destroying one
  // is an error.
  expect(errorCodeOf(await model.destroyInternetCalendar())).toMatch(/LOADING_DATA/);
  await open(model);
  unwrap(await model.createNewAndDestroyOldInternetCalendar());
  const first = model.value.calendarUrl;
  expect(await (await fetch(first)).text()).toContain('BEGIN:VEVENT');
  // The second call publishes a new URL and closes the old one, which must then answer 404.
  unwrap(await model.createNewAndDestroyOldInternetCalendar());
  expect((await fetch(first)).status).toBe(404);

  const published = model.value;
  // Only the next close fails. The model must keep the published URL, since it still works, and
  // the repeated call must succeed.
  failNext('SettingGeneralCloseInternetCalendar');
  expect((await model.destroyInternetCalendar()).isErr()).toBe(true);
  expect(model.value).toEqual(published);
  unwrap(await model.destroyInternetCalendar());
  expect((await fetch(published.calendarUrl)).status).toBe(404);

  // Values are encoded for a path: the space becomes %20 and the @ stays. A template with an
  // unknown placeholder is an error, not a broken URL.
  const build = (urlTemplate: string) =>
    buildInternetCalendarUrl({ email: 'a b@c', internetCalendarId: '1', urlTemplate });
  expect(unwrap(build('/{email}/{calId}')).url).toBe('/a%20b@c/1');
  expect(errorCodeOf(build('/{other}'))).toMatch(/MATCH_ERROR/);
});

it('uploads an avatar, and refuses a file that the service does not turn into one', async () => {
  const { clara, settings } = await startSettings();
  const picture = await (await fetch(`${clara.service.url}/pictures/forecast.png`)).blob();
  unwrap(await settings.updateAvatarAsync({ file: picture }));
  // The file is sent like a picture, and the refusal by the service comes back with the shared
  // avatar code.
  expect(errorCodeOf(await settings.updateAvatarAsync({ file: new Blob(['text']) }))).toBe(
    'GLOBAL_UPDATE_AVATAR_ERROR',
  );
  expect(
    errorCodeOf(await settings.uploadNormalAsync({ e: clara.email, s: 'forged' }, picture)),
  ).toBe('GLOBAL_UPDATE_AVATAR_ERROR');
  // avatarAddr is a path below the service URL, and what it serves must equal the uploaded bytes.
  const served = await fetch(
    `${clara.service.url}/${await clara.deps.getUserSettingField('avatarAddr')}`,
  );
  expect(await served.arrayBuffer()).toEqual(await picture.arrayBuffer());
});

it('offers a newly shared mailbox as a sender when a view returns to the list', async () => {
  const { clara, jonas, settings, jonasSettings } = await startSettings();
  const senders = jonasSettings.getSendersInfoRM();
  const leave = senders.onUpdate(() => undefined);
  await whenLoaded(senders);
  const sharedMailboxes = () => senders.value.mailBehalf.map(({ email }) => email);
  expect(sharedMailboxes()).not.toContain(clara.email);
  // The mailbox is shared while nobody watches the list, so the model can learn of it only when a
  // view returns.
  leave();
  unwrap(
    await settings.addSharedMembers({
      userIdOrEmail: clara.email,
      members: [
        {
          value: jonas.email,
          type: 'USER',
          relationships: ['SEND_AS'],
          sendMimeType: { email: true },
        },
      ],
    }),
  );
  await open(senders);
  // The model may first show the list it already holds, so the expectation waits for the refresh.
  await expect.poll(sharedMailboxes).toContain(clara.email);
});

it('migrates another mailbox in both generations', async () => {
  const { clara, settings, control, email } = await startSettings();
  const source = { emailAddress: 'old@postbox.example', userName: 'old' };
  unwrap(await settings.startMigrate({ ...source, password: 'wrong', isUpdate: false }));
  // Starting with a wrong password is accepted; the failure shows only in the process data.
  expect(unwrap(await settings.getMigrateProcessData()).migrateStatus).toBe('3');
  expect(unwrap(await settings.getCurrentMigrateAccount()).emailAddress).toBe(source.emailAddress);
  unwrap(await settings.startMigrate({ ...source, password: 'right', isUpdate: true }));
  expect(await clara.deps.getUserSettingField('migrateStatus')).toBe('1');
  expect(unwrap(await settings.getMigrateProcessData())).toMatchObject({
    migrateFinishedCount: 40,
    unmigrateMailNum: 80,
  });

  const id = control.addMigrationTask({
    email,
    sourceAccount: 'other@postbox.example',
    statusCode: 'AUTH_FAILED',
  });
  const list = await open(settings.getMigrationListV2RM());
  unwrap(
    await settings.updateMigrationTaskV2({ id, sourceUserName: 'other', sourcePassword: 'right' }),
  );
  expect(list.value.tasks.at(-1)).toMatchObject({
    statusCode: 'INPROGRESS',
    sourceAccount: 'other@postbox.example',
  });
  // One list request in all means that the model showed the restarted task without loading the
  // list again.
  expect(clara.sent('MigrateGetMigrationTasksV2')).toHaveLength(1);
});
