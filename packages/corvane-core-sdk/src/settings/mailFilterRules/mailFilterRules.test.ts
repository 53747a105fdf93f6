import { unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { findMails, open, startSettings } from '../testing/startSettings.ts';
import type { MailFilterConditions, MailFilterRule } from './MailFilterRule.ts';
import {
  convertRpcMailFilterRuleToMailFilterRule as read,
  convertSaveMailFilterRuleParamsToRpcRuleRequestJsonParams as write,
} from './mailFilterRuleWire.ts';

const rule = (
  conditions: MailFilterConditions,
  actions: Partial<MailFilterRule['actions']> = {},
): MailFilterRule => ({
  name: 'Rule',
  enabled: true,
  conditions,
  actions: {
    setTags: [],
    autoForwardTargets: [],
    disableOtherRule: false,
    deletePermanently: false,
    markAsRead: true,
    ...actions,
  },
});
const subject = (keyword: string, caseSensitive = false) => ({
  subject: { operation: 'include', keyword, caseSensitive } as const,
});
const mei = 'mei.tanaka@northmere.example';

it('runs each kind of condition on arriving mail, and reads it back as it was saved', async () => {
  const { settings, receive } = await startSettings();
  const mailBoxes = [{ email: mei, name: 'Mei' }];
  type Mail = [from: string, subject?: string, files?: string[]];
  const cases: [MailFilterConditions, match: Mail, other: Mail][] = [
    [
      { from: { operation: 'equal', keyword: 'Mei', mailBoxes, mainAccountSensitive: true } },
      [mei],
      ['x@y.example'],
    ],
    [
      { from: { operation: 'exclude', keyword: 'foo;mei', caseSensitive: false } },
      ['x@y.example'],
      [mei],
    ],
    [
      {
        from: {
          operation: 'include_department',
          keyword: '',
          departmentList: [{ id: 'finance', name: 'Finance' }],
        },
      },
      [mei],
      ['x@y.example'],
    ],
    [subject('Tender;Offer', true), [mei, 'Offer'], [mei, 'offer']],
    [{ withAttachments: false }, [mei], [mei, '', ['a.txt']]],
    [{ size: { min: 3 } }, [mei, '', ['a.txt']], [mei]],
  ];
  const list = await open(settings.getMailFilterRuleListRM());
  for (const [index, [conditions, ...mails]] of cases.entries()) {
    const { id } = unwrap(await settings.saveMailFilterRule(rule(conditions)));
    await list.reload();
    expect(list.value.rules.at(-1)).toEqual({ ...rule(conditions), id });
    const marks = [];
    for (const [place, [from, text = '', files]] of mails.entries()) {
      marks.push((await receive(`Case ${index}.${place} ${text}`.trim(), from, files))?.read);
    }
    expect(marks, JSON.stringify(conditions)).toEqual([true, false]);
    unwrap(await settings.removeMailFilterRules([id]));
  }
});

it('runs rules in the order of the list, and on stored mail on request', async () => {
  const { clara, settings, jonasSettings, receive } = await startSettings();
  const list = await open(settings.getMailFilterRuleListRM());
  const save = async (...parts: Parameters<typeof rule>) =>
    unwrap(await settings.saveMailFilterRule(rule(...parts))).id;
  const drop = await save(subject('Tender'), { deletePermanently: true });
  const keep = await save(subject('Tender'), { targetFolderToSave: '6', disableOtherRule: true });
  expect(await receive('Tender 1')).toBeUndefined();

  unwrap(await settings.getMailFilterRuleListRM().move({ filterId: keep, direction: 'UP' }));
  expect(list.value.rules.map(({ id }) => id)).toEqual(['payments', keep, drop]);
  expect(await receive('Tender 2')).toMatchObject({ folderId: '6' });

  for (const id of [drop, keep])
    unwrap(await settings.updateMailFilterRuleEnableStatus({ id, enabled: false }));
  expect(await receive('Tender 3')).toMatchObject({ folderId: '2' });
  unwrap(await settings.executeMailFilterRules({ ruleIds: [keep], folderIds: ['2'] }));
  expect(await findMails(clara, 'Tender 3')).toMatchObject([{ folderId: '6', read: true }]);
  expect((await open(jonasSettings.getMailFilterRuleListRM())).value.rules).toEqual([]);
});

it('does not let a late load undo a deletion', async () => {
  const { clara, settings } = await startSettings();
  const held = clara.holdNext('SettingsGetMailFilterRules');
  const list = settings.getMailFilterRuleListRM();
  await held.handled;
  unwrap(await settings.removeMailFilterRules(['payments']));
  held.release();
  expect((await open(list)).value.rules).toEqual([]);
});

it('converts the irregular wire forms', () => {
  const dropped = write(
    rule(
      { from: { operation: 'equal', keyword: '', mainAccountSensitive: false } },
      { deletePermanently: true, setTags: ['7'] },
    ),
  );
  expect(dropped.actions).toEqual({ rule: 'drop', forward: [], disableOtherRule: '0' });
  const odd = { operation: 'unknown', keyword: 'k' };
  expect(
    read({
      ...dropped,
      conditions: { from: { operation: 'unknown', data: odd }, attachment: 'other' },
    }).conditions,
  ).toEqual({
    from: { operation: 'include_department', keyword: 'k', departmentList: [] },
    withAttachments: false,
  });
  expect(read({ ...dropped, conditions: undefined }).conditions).toBeUndefined();
});

it.each([
  ['changes the rule when its form is saved again', true, 1],
  ['keeps the rule when another form has the same name', false, 2],
])('after a lost response, %s', async (_name, isSameForm, newCount) => {
  const { settings, control } = await startSettings();
  const list = await open(settings.getMailFilterRuleListRM());
  const count = list.value.rules.length;
  const draft = rule(subject('berth'));
  control.failNext({ request: 'SettingsSaveMailFilterRule', failure: 'gatewayTimeout' });
  const form = {};
  expect((await settings.saveMailFilterRule(draft, form)).isErr()).toBe(true);
  const changed = rule(subject('berths'));
  unwrap(await settings.saveMailFilterRule(changed, isSameForm ? form : {}));
  await list.reload();
  expect(list.value.rules).toHaveLength(count + newCount);
  expect(list.value.rules.at(-1)?.conditions).toMatchObject(subject('berths'));
});
