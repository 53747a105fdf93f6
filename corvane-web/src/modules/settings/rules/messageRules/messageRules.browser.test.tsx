import { SystemFolderIds } from 'corvane-core-sdk/constants';
import type { UserMessageRuleDraft } from 'corvane-request-routes';
import { sampleEmail, type TestBackend } from 'corvane-testing/browser';
import { findAccessibilityFaults } from 'corvane-testing/feature';
import { expect, it, onTestFinished } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  button,
  checkbox,
  dialog,
  failNext,
  gone,
  pickRadio,
  poll,
  row,
  shown,
  text,
  textbox,
} from '../../testing/renderSettings.tsx';
import {
  enter,
  group,
  nameField,
  pickFolder,
  readMessageRules,
  readSubjectsIn,
  renderRules,
  saveRule,
  select,
} from '../testing/ruleTesting.ts';

const ann = ['ann@harbour.example'];
const addressTests = (field: string) => [
  { [`${field}Addresses`]: ann, [`${field}MatchesMainAccount`]: true },
  { [`${field}NotAddresses`]: ann, [`${field}MatchesMainAccount`]: false },
  { [`${field}ContainsWords`]: ['a;b'], [`${field}ContainsWordsCaseSensitive`]: true },
  { [`${field}NotContainsWords`]: ['c'], [`${field}NotContainsWordsCaseSensitive`]: false },
];
const matching = (conjunction: 'AND' | 'OR', ...groups: object[][]) => ({
  conjunction,
  groups: groups.map((conditions) => ({ conjunction, conditions })),
});

const storedRules: Record<string, Partial<UserMessageRuleDraft>> = {
  Received: {
    matchExpression: matching('AND', ['from', 'to', 'cc'].flatMap(addressTests)),
    actions: { markAsRead: true, autoReply: 'Thanks', stopProcessingRules: true },
  },
  Outgoing: {
    flowStage: 'OUTBOUND',
    matchExpression: matching('OR', ['toOrCc', 'bcc'].flatMap(addressTests), [
      { hasAttachments: true },
    ]),
    actions: {
      moveToFolder: '2',
      assignTags: ['gone'],
      markAsFollowUp: true,
      markAsImportance: true,
    },
  },
  Properties: {
    matchExpression: matching('OR', [
      { senderDepartmentIds: ['finance', 'closed'] },
      { subjectContainsWords: ['Gale'], isSubjectContainsWordsCaseSensitive: true },
      { subjectNotContainsWords: ['ice'], isSubjectNotContainsWordsCaseSensitive: false },
      { withinSizeRangeMinimum: 1500, withinSizeRangeMaximum: 9000 },
      { withinDateRange: { start: 1_700_000_000_123 } },
      { withinDateRange: { end: 1_800_000_000_123 } },
      { withinDateRange: { start: 1_700_000_000_123, end: 1_800_000_000_123 } },
      { withinDailyTimeWindow: { startTime: '22:00', endTime: '06:00', utcOffsetMinutes: 0 } },
      { withinDailyTimeWindow: { startTime: '12:00', endTime: '13:00' } },
      { hasAttachments: false },
    ]),
    actions: { permanentDelete: true },
  },
  Forwarding: {
    actions: { autoForwardTo: [{ forwardTo: 'bo@home.example' }], checkForwardPermission: true },
  },
};

async function prepare(backend: TestBackend) {
  for (const [displayName, parts] of Object.entries(storedRules)) {
    const rule: UserMessageRuleDraft = {
      displayName,
      isEnabled: false,
      flowStage: 'INBOUND',
      actions: {},
      matchExpression: { conjunction: 'ALWAYS' },
      ...parts,
    };
    await backend.requestAs(sampleEmail, 'SettingsSaveUserMessageRule', { rule });
  }
}

const alerts = () =>
  [...document.querySelectorAll('form [role="alert"]')].map(({ textContent }) => textContent);

it('asks before it saves a rule that deletes every mail', async () => {
  const { backend } = await renderRules(2);
  await button('New rule').click();
  await nameField().fill('Too much');
  await select(
    page.elementLocator(document.body),
    'Which mail the rule matches',
    'None: every mail matches',
  );
  await select(group('Action 1'), 'Type of action', 'Delete permanently');
  await button('Save').click();
  const question = page.getByRole('dialog', { name: 'Delete every mail you receive?' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  await gone(question);
  expect(JSON.stringify(await readMessageRules(backend))).not.toContain('Too much');
});

it('makes a rule that moves the next mail and the stored ones, and keeps a refused one', async () => {
  const { backend, receiveFrom, control } = await renderRules(2);
  const from = { email: 'omar@harbour.example' };
  await control.receiveMail({ email: sampleEmail, from, subject: 'Berth 11' });
  await button('New rule').click();
  await nameField().fill('Berths');
  await select(group('Condition 1'), 'What to test', 'Sender');
  await enter(group('Condition 1').getByRole('combobox', { name: 'Sender' }), from.email);
  await button('Add a condition').click();
  await select(group('Condition 2'), 'What to test', 'Date');
  await select(group('Condition 2'), 'Comparison', 'is on or after');
  await textbox('First day').fill('2020-01-01');
  await select(group('Action 1'), 'Type of action', 'Move to folder');
  await pickFolder('Deleted');
  await checkbox('After saving, run this rule on existing mail').click();
  expect(await findAccessibilityFaults('form')).toEqual([]);

  await failNext(backend, 'SettingsSaveUserMessageRule');
  await button('Save').click();
  await shown(text(/error code/));
  await saveRule();
  await dialog().getByText('Inbox', { exact: true }).click();
  await button('Run').click();
  await shown(text('The chosen folders have been processed'));

  await receiveFrom(from.email);
  expect(await readSubjectsIn(backend, SystemFolderIds.deleted)).toEqual(
    expect.arrayContaining(['Berth 11', 'Berth 12']),
  );
});

it('offers to run a rule that is saved late, instead of covering what the user does by then', async () => {
  const { backend, control } = await renderRules(2, { prepare });
  await button('Edit', row('Received')).click();
  await checkbox('After saving, run this rule on existing mail').click();
  await control.hold({ request: 'SettingsSaveUserMessageRule' });
  await nameField().fill('Late');
  await button('Save').click();
  await userEvent.keyboard('x');
  await control.release({ request: 'SettingsSaveUserMessageRule' });
  await shown(text(/Run on existing mail: Late/));
  expect(dialog().query()).toBeNull();
  await button('Show').click();
  await shown(dialog().getByText('Choose the folders to process.', { exact: false }));
  expect(await readMessageRules(backend)).toContainEqual(
    expect.objectContaining({ displayName: 'Late' }),
  );
});

it('leaves the focus to a user who types elsewhere while a rule loads or is refused', async () => {
  const { backend, control } = await renderRules(2, { prepare });
  const search = document.createElement('input');
  search.ariaLabel = 'Search';
  document.body.prepend(search);
  onTestFinished(() => search.remove());
  async function typeWhile(request: 'SettingsGetUserMessageRules' | 'SettingsSaveUserMessageRule') {
    await textbox('Search').click();
    await userEvent.keyboard('cra');
    await control.release({ request });
  }

  await shown(row('Received'));
  await control.hold({ request: 'SettingsGetUserMessageRules' });
  await button('Edit', row('Received')).click();
  await typeWhile('SettingsGetUserMessageRules');
  await shown(nameField());
  await userEvent.keyboard('ne');
  expect(search.value).toBe('crane');

  await nameField().fill('Refused');
  await failNext(backend, 'SettingsSaveUserMessageRule');
  await control.hold({ request: 'SettingsSaveUserMessageRule' });
  await button('Save').click();
  await typeWhile('SettingsSaveUserMessageRule');
  await shown(text(/error code/));
  await userEvent.keyboard('ne');
  expect(search.value).toBe('cranecrane');
});

it.each(Object.keys(storedRules))('changes only the name when "%s" is renamed', async (name) => {
  const { backend } = await renderRules(2, { prepare });
  const before = await readMessageRules(backend);
  await button('Edit', row(name)).click();
  await enter(nameField(), 'Renamed');
  if (name === 'Forwarding') await button('Save rule').click();
  await gone(nameField());
  expect(await readMessageRules(backend)).toEqual(
    before.map((rule) => (rule.displayName === name ? { ...rule, displayName: 'Renamed' } : rule)),
  );
  await expect.element(button('Edit', row('Renamed'))).toHaveFocus();
});

it('shows every kind of value, and sends nothing when the rule is saved untouched', async () => {
  const { countRequests } = await renderRules(2, { prepare });
  const saves = await countRequests('SettingsSaveUserMessageRule');
  await button('Edit', row('Properties')).click();
  await shown(text('Finance, Unknown'));
  expect(await findAccessibilityFaults('form')).toEqual([]);
  await saveRule();
  expect(await countRequests('SettingsSaveUserMessageRule')).toBe(saves);
});

it('shows each problem at its item until the user deals with it', async () => {
  const { countRequests } = await renderRules(2);
  await button('New rule').click();
  await nameField().fill('Blank');
  await select(group('Condition 1'), 'What to test', 'Subject');
  await enter(textbox('Keywords'), '   ');
  await select(group('Action 1'), 'Type of action', 'Mark as read');
  await button('Add an action').click();
  await button('Save').click();
  await poll(alerts).toEqual(['Enter at least one keyword.', 'Choose an action.']);

  await select(
    page.getByRole('region', { name: 'Conditions' }),
    'Which mail the rule matches',
    'Any of these must be met',
  );
  await poll(alerts).toEqual(['Choose an action.']);
  await button('Remove this action', group('Action 2')).click();
  await enter(textbox('Keywords'), 'tide');
  await pickRadio('Mail I send');
  await button('Save').click();
  await poll(alerts).toEqual(["“Mark as read” isn't available for mail that you send."]);
  expect(await countRequests('SettingsSaveUserMessageRule')).toBe(0);
});

it('asks before it forwards to a new address, and can remind one that has not confirmed', async () => {
  const { control, countRequests } = await renderRules(2, { prepare });
  const countMailsTo = async (email: string) =>
    (await control.readOutsideMails({})).filter(({ to }) => to === email).length;
  await button('Edit', row('Forwarding')).click();
  await button('Send request again').click();
  await poll(() => countMailsTo('bo@home.example')).toBe(2);
  await button('Save').click();
  await checkbox('Send the request again').click();
  await button('Save rule').click();
  await poll(() => countMailsTo('bo@home.example')).toBe(3);

  const saves = await countRequests('SettingsSaveUserMessageRule');
  await button('Edit', row('Forwarding')).click();
  await button('Add an address').click();
  await enter(page.getByRole('combobox', { name: 'Forward to' }).last(), 'cy@home.example');
  await button('Save').click();
  await shown(dialog().getByText('cy@home.example'));
  // The dialog takes the focus, and the keys, once it has opened.
  await poll(async () => dialog().element().contains(document.activeElement)).toBe(true);
  await userEvent.keyboard('{Escape}');
  await gone(dialog());
  expect(await countRequests('SettingsSaveUserMessageRule')).toBe(saves);
  await button('Save').click();
  await button('Save rule').click();
  await poll(() => countMailsTo('cy@home.example')).toBe(1);
});

it('leads with Tab from one forward target to the next, past the button that removes it', async () => {
  await renderRules(2, { prepare });
  await button('Edit', row('Forwarding')).click();
  await button('Add an address').click();
  const targets = page.getByRole('combobox', { name: 'Forward to' });
  await targets.first().click();
  await userEvent.keyboard('{Tab}cy@home.example');
  await expect.element(targets.last()).toHaveValue('cy@home.example');
});

it('completes the name of a forward target before it saves', async () => {
  const { backend } = await renderRules(2);
  await button('New rule').click();
  await nameField().fill('Holiday');
  const mode = page.getByRole('region', { name: 'Conditions' });
  await select(mode, 'Which mail the rule matches', 'None: every mail matches');
  await select(group('Action 1'), 'Type of action', 'Forward');
  await page.getByRole('combobox', { name: 'Forward to' }).fill('Jonas Adeyemi');
  await button('Save').click();
  await button('Save rule').click();
  await gone(nameField());
  const rule = (await readMessageRules(backend)).find((it) => it.displayName === 'Holiday');
  expect(rule?.actions.autoForwardTo).toMatchObject([
    { forwardTo: 'jonas.adeyemi@northmere.example' },
  ]);
});

it('keeps the conditions that the user has edited when another computer has chosen every mail', async () => {
  const { backend } = await renderRules(2);
  async function findRule(name: string) {
    const rule = (await readMessageRules(backend)).find((it) => it.displayName === name);
    if (!rule) throw new Error(`There is no rule "${name}".`);
    return rule;
  }
  const before = await findRule('Storm warnings');
  await button('Edit', row('Storm warnings')).click();
  const mode = page.getByRole('region', { name: 'Conditions' });
  await select(mode, 'Which mail the rule matches', 'Any of these must be met');
  const matchExpression = { conjunction: 'ALWAYS' } as const;
  const rule = { ...before, displayName: 'Gales', matchExpression };
  await backend.requestAs(sampleEmail, 'SettingsSaveUserMessageRule', { rule });
  await saveRule();
  const { conditions } = before.matchExpression.groups?.[0] ?? {};
  expect((await findRule('Gales')).matchExpression.groups).toMatchObject([
    { conjunction: 'OR', conditions },
  ]);
});

it('cannot save a rule that failed to load', async () => {
  const { backend } = await renderRules(2);
  await shown(row('Storm warnings'));
  await failNext(backend, 'SettingsGetUserMessageRules');
  await button('Edit', row('Storm warnings')).click();
  await shown(button('Retry'));
  await gone(button('Save'));
  await button('Retry').click();
  await expect.element(nameField()).toHaveValue('Storm warnings');
});
