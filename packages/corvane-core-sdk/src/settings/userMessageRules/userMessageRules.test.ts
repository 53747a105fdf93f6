import type {
  UserMessageRuleActions,
  UserMessageRuleCondition,
  UserMessageRuleDraft,
} from 'corvane-request-routes';
import { unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { findMails, open, sendMail, startSettings } from '../testing/startSettings.ts';

const rule = (
  conjunction: 'AND' | 'OR',
  conditions: UserMessageRuleCondition[],
  actions: UserMessageRuleActions,
): UserMessageRuleDraft => ({
  displayName: 'Rule',
  isEnabled: true,
  flowStage: 'INBOUND',
  matchExpression: { conjunction, groups: [{ conjunction, conditions }] },
  actions,
});

it('replies, and forwards once the target has confirmed', async () => {
  const { settings, control, receive, confirmForwarding, failNext } = await startSettings();
  const list = await open(settings.getUserMessageRuleListRM());
  const conditions = [
    { subjectContainsWords: ['berth'] },
    { fromAddresses: ['pilot@outside.example'] },
  ];
  const actions = { autoReply: 'Noted.', autoForwardTo: [{ forwardTo: 'desk@outside.example' }] };
  const saved = unwrap(await settings.saveUserMessageRule(rule('OR', conditions, actions)));
  expect(list.value.rules.at(-1)?.actions.autoForwardTo?.[0]?.activeStatus).toBe('PENDING');

  await receive('Berth 1');
  await confirmForwarding('desk@outside.example');
  await receive('Tide', 'pilot@outside.example');
  await receive('Unrelated');
  failNext('SettingsSwitchUserMessageRule');
  expect((await settings.switchUserMessageRule(saved.id, false)).isErr()).toBe(true);
  expect(list.value.rules.at(-1)?.isEnabled).toBe(true);
  unwrap(await settings.switchUserMessageRule(saved.id, false));
  await receive('Berth 2');
  expect(
    control
      .readOutsideMails({})
      .slice(1)
      .map(({ to, subject }) => [to, subject]),
  ).toEqual([
    ['ada@outside.example', 'Automatic reply: Berth 1'],
    ['desk@outside.example', 'Tide'],
    ['pilot@outside.example', 'Automatic reply: Tide'],
  ]);
});

it('tests a daily window across midnight in its own zone', async () => {
  const { clara, settings, control, email } = await startSettings();
  const withinDailyTimeWindow = { startTime: '22:00', endTime: '06:00', utcOffsetMinutes: 120 };
  unwrap(
    await settings.saveUserMessageRule(
      rule('AND', [{ withinDailyTimeWindow }], { markAsRead: true }),
    ),
  );
  for (const [time, read] of [
    ['19:59', false],
    ['20:00', true],
    ['03:30', true],
    ['04:01', false],
  ] as const) {
    const subject = `Shift ${time}`;
    control.receiveMail({
      email,
      subject,
      from: { email: 'a@b.example' },
      date: Date.parse(`2026-03-02T${time}Z`),
    });
    expect(await findMails(clara, subject), subject).toMatchObject([{ read }]);
  }
});

it('files sent mail by outbound rules only', async () => {
  const { clara, jonas, settings, receive } = await startSettings();
  const outbound = {
    ...rule('AND', [{ subjectContainsWords: ['manifest'] }], { moveToFolder: '6' }),
    flowStage: 'OUTBOUND',
  } as const;
  unwrap(await settings.saveUserMessageRule(outbound));
  unwrap(await sendMail(clara, jonas.email, 'Manifest out'));
  expect(await findMails(clara, 'Manifest out')).toMatchObject([{ folderId: '6' }]);
  expect(await receive('Manifest in')).toMatchObject({ folderId: '2' });
});

it('creates one rule when the response to the first attempt got lost', async () => {
  const { clara, settings, control } = await startSettings();
  const list = await open(settings.getUserMessageRuleListRM());
  const count = list.value.rules.length;
  const actions = { markAsRead: true, autoForwardTo: [{ forwardTo: 'desk@outside.example' }] };
  const conditions = [{ subjectContainsWords: ['berth'] }];
  const draft = rule('AND', conditions, { ...actions, checkForwardPermission: true });
  const request = 'SettingsSaveUserMessageRule';
  control.failNext({ request, failure: 'gatewayTimeout' });
  expect((await settings.saveUserMessageRule(draft)).isErr()).toBe(true);
  await list.reload();
  // A service may write an empty list for what wasn't chosen, and forget what only the save needed.
  const stored = {
    ...draft,
    id: list.value.rules.at(-1)?.id,
    actions: { ...actions, assignTags: [] },
  };
  unwrap(await clara.client.request(request, { rule: stored }));
  const { id } = unwrap(await settings.saveUserMessageRule(draft));
  await list.reload();
  expect(list.value.rules).toHaveLength(count + 1);
  control.failNext({ request: 'SettingsSwitchUserMessageRule', failure: 'badGateway' });
  unwrap(await settings.switchUserMessageRule(id, false));
});

it('leaves a rule alone that differs only in what it does, when the next one gets lost', async () => {
  const { settings, control } = await startSettings();
  const list = await open(settings.getUserMessageRuleListRM());
  const conditions = [{ subjectContainsWords: ['berth'] }];
  const saved = unwrap(
    await settings.saveUserMessageRule(rule('AND', conditions, { moveToFolder: '6' })),
  );
  const request = 'SettingsSaveUserMessageRule';
  control.failNext({ request, failure: { status: 503 } });
  const next = rule('AND', conditions, { autoForwardTo: [{ forwardTo: 'desk@outside.example' }] });
  expect((await settings.saveUserMessageRule(next)).isErr()).toBe(true);
  control.failNext({ request, failure: 'badGateway' });
  unwrap(await settings.saveUserMessageRule(next));
  await list.reload();
  expect(list.value.rules.slice(-2).map(({ actions }) => actions)).toMatchObject([
    saved.actions,
    next.actions,
  ]);
});
