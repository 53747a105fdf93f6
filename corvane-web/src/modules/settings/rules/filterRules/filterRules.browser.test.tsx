/*
 * Drives the filter rule page in a browser against a test backend and checks what ends up stored.
 * Most tests open the editor on a rule, act as a user would and compare the backend's rules before
 * and after. `prepare` stores a set of rules that between them use many kinds of conditions and
 * actions; tests that don't need them start without it.
 */
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import type { RpcMailFilterRule, RpcMailFilterTest } from 'corvane-request-routes';
import { sampleEmail, type TestBackend } from 'corvane-testing/browser';
import { findAccessibilityFaults } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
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
} from '../../testing/renderSettings.tsx';
import {
  enter,
  group,
  nameField,
  pickFolder,
  readFilterRules,
  readSubjectsIn,
  renderRules,
  saveRule,
  select,
} from '../testing/ruleTesting.ts';

/**
 * A stored condition carries its operation twice, outside and inside `data`, so the helper derives
 * one from the other.
 */
const test = (data: RpcMailFilterTest) => ({ operation: data.operation, data });
/**
 * Two keywords in one string, parted by a semicolon; flags are stored as the strings `0` and `1`.
 */
const words = (operation: string) => test({ operation, keyword: 'Gale;ice', caseSensitive: '1' });
const people = (operation: string) =>
  test({
    operation,
    keyword: 'Ann',
    setMainAccount: '1',
    recipients: [{ email: 'ann@harbour.example', displayName: 'Ann' }],
  });
const finance = test({
  operation: 'include_department',
  keyword: '',
  departmentList: [{ id: 'finance', name: 'Finance' }],
});
/**
 * Base for the action sets below: a general rule with nothing switched on, over which each one
 * spreads what it needs.
 */
const none = { rule: 'general', disableOtherRule: '0', setFlag: '0', tag: [], forward: [] };

/**
 * Sender and recipient each meet `equal`, `nequal`, `include` and `exclude`, and the sender also a
 * department. Both attachment values occur, as do a full size range, a minimum of 0 and a rule
 * with no condition at all. A new kind of condition or action belongs here, because the rename
 * test runs once per entry.
 */
const storedRules: Record<string, [RpcMailFilterRule['conditions'], object]> = {
  People: [
    { from: people('equal'), to: people('nequal'), attachment: 'withattachment' },
    { ...none, saveToFolder: '2', setFlag: '1', tag: ['deleted-tag', '11', '1'] },
  ],
  Others: [
    { from: people('nequal'), to: people('equal'), size: { min: 1500, max: 9000 } },
    {
      ...none,
      reply: 'Thanks',
      forward: [{ email: 'bo@home.example', name: 'Bo', verified: '0' }],
    },
  ],
  Words: [
    { from: words('include'), to: words('exclude'), subject: words('include'), size: { min: 0 } },
    { ...none, disableOtherRule: '1' },
  ],
  Unwanted: [
    { from: words('exclude'), to: words('include'), subject: words('exclude') },
    { rule: 'drop', disableOtherRule: '0', forward: [] },
  ],
  Department: [
    { from: finance, attachment: 'withoutattachment' },
    { ...none, tag: ['1'] },
  ],
  Everything: [{}, { ...none, setFlag: '1' }],
};

/**
 * Each request is awaited before the next, so the rules are saved in the order written above. They
 * are saved switched off.
 */
async function prepare(backend: TestBackend) {
  for (const [filterName, [conditions, actions]] of Object.entries(storedRules)) {
    const requestJson = JSON.stringify({ filterName, enabled: '0', conditions, actions });
    await backend.requestAs(sampleEmail, 'SettingsSaveMailFilterRule', { requestJson });
  }
}

// `Berth 11` arrives before the rule exists and can be moved just by running the rule on existing
// mail. The next mail, `Berth 12`, has to be moved by the rule itself. The keyword `Berth 1`
// matches both subjects.
it('makes a rule that moves the next mail and the stored ones, and keeps a refused one', async () => {
  const { backend, receiveFrom, control } = await renderRules(1);
  const from = { email: 'omar@harbour.example' };
  await control.receiveMail({ email: sampleEmail, from, subject: 'Berth 11' });
  await button('New rule').click();
  await nameField().fill('Berths');
  await checkbox('Subject').click();
  await enter(group('Subject').getByRole('textbox'), 'Berth 1');
  await checkbox('Move to folder').click();
  await pickFolder('Deleted');
  await checkbox('Also run this rule on existing mail').click();
  await dialog().getByText('Inbox', { exact: true }).click();
  expect(await findAccessibilityFaults(dialog().element())).toEqual([]);

  // Makes the first save fail. The second save enters nothing again, so it passes only if the
  // dialog kept its values.
  await failNext(backend, 'SettingsSaveMailFilterRule');
  await button('Save').click();
  await shown(text(/error code/));
  await saveRule();
  await shown(row('Berths'));

  await receiveFrom(from.email);
  // `arrayContaining` accepts other mail in the folder and ignores the order.
  expect(await readSubjectsIn(backend, SystemFolderIds.deleted)).toEqual(
    expect.arrayContaining(['Berth 11', 'Berth 12']),
  );
});

// The rule is still saved; a warning takes the place of the run.
it('says that a rule leaves existing mail alone when no folder was chosen for it', async () => {
  await renderRules(1);
  await button('New rule').click();
  await nameField().fill('Berths');
  await checkbox('Mark as read').click();
  await checkbox('Also run this rule on existing mail').click();
  await saveRule();
  await shown(page.getByRole('alert').getByText(/^Rules act on new mail/));
});

// Renaming sends the whole rule through the form and back, so a field lost or altered by either
// conversion shows up here. The complete list is compared, which also covers the other rules and
// their order.
it.each(Object.keys(storedRules))('changes only the name when "%s" is renamed', async (name) => {
  const { backend } = await renderRules(1, { prepare });
  const before = await readFilterRules(backend);
  await button('Edit', row(name)).click();
  await nameField().fill('Renamed');
  await saveRule();
  expect(await readFilterRules(backend)).toEqual(
    before.map((rule) => (rule.filterName === name ? { ...rule, filterName: 'Renamed' } : rule)),
  );
});

it('sends nothing when a rule is saved untouched', async () => {
  const { countRequests } = await renderRules(1);
  await button('Edit').click();
  await saveRule();
  // Goes with the early success in the editor's `save` when a stored rule has no touched field.
  expect(await countRequests('SettingsSaveMailFilterRule')).toBe(0);
});

it('saves a rule with a folder that is still being created, or not at all', async () => {
  const { backend, control, sdk } = await renderRules(1, { prepare });
  const request = 'NavigateCreateFolder';
  await button('Edit', row('People')).click();
  const folder = page.getByRole('combobox', { name: 'Folder', exact: true });
  async function createAndSave() {
    // Holding the request keeps the folder without an answer while Save is clicked, so the save
    // has to wait. Releasing it earlier would let the folder finish first and test nothing.
    await control.hold({ request });
    await folder.click();
    // Keys go to whatever has the focus, so typing must wait for the search box.
    await expect.element(page.getByRole('searchbox')).toHaveFocus();
    await userEvent.keyboard('Berths{Enter}');
    await button('Save').click();
    await gone(page.getByRole('searchbox'));
    await control.release({ request });
  }
  await failNext(backend, request);
  await createAndSave();
  await shown(text(/error code/));
  // After the refused creation the old folder is shown again and the dialog is still open, which
  // lets the second attempt start from it.
  await expect.element(folder).toHaveTextContent('Inbox');
  await createAndSave();
  await gone(nameField());
  const { folders } = sdk.mailSDK.getNavigationRM().value;
  const created = folders.find(({ name }) => name === 'Berths');
  const saved = (await readFilterRules(backend)).find(({ filterName }) => filterName === 'People');
  // Compares with the id from the navigation model, which proves that the finished folder was
  // saved and not a temporary one.
  expect(saved?.actions?.saveToFolder).toBe(created?.id);
});

it('never saves a blank keyword, and deletes mail only after a confirmation', async () => {
  const { backend } = await renderRules(1, { prepare });
  const before = await readFilterRules(backend);
  await button('Edit', row('Department')).click();
  const drop = page.getByRole('radio', { name: 'Delete permanently' });
  await pickRadio('Delete permanently');
  await shown(button('Continue'));
  // The editor is a dialog with a Cancel button too, so the search is narrowed to the dialog that
  // contains Continue.
  await button('Cancel', page.getByRole('dialog').filter({ has: button('Continue') })).click();
  await gone(button('Continue'));
  await expect.element(drop).not.toBeChecked();
  await pickRadio('Delete permanently');
  await button('Continue').click();
  await expect.element(checkbox('Move to folder')).toBeDisabled();

  await select(group('Sender'), 'Comparison', 'contains any of');
  await button('Save').click();
  const mistake = page.getByRole('alert').filter({ hasText: 'a keyword for the sender.' });
  await mistake.getByRole('button').click();
  // The first alert has to be gone, or the check after the second save could be met by the old
  // one.
  await gone(mistake);
  // Just a separator and spaces: splitting at the semicolon leaves two blank pieces, which don't
  // count as keywords.
  await enter(group('Sender').getByRole('textbox'), ' ; ');
  await button('Save').click();
  await shown(mistake);

  // These are the two conditions of the Department rule. With both off and permanent deletion
  // chosen, the rule would match every mail, so the question appears.
  await checkbox('Sender').click();
  await checkbox('Attachments').click();
  await button('Save').click();
  const question = page.getByRole('dialog', { name: 'Delete every mail you receive?' });
  await button('Cancel', question).click();
  await gone(question);
  // None of the refused or cancelled saves may have reached the store.
  expect(await readFilterRules(backend)).toEqual(before);
});

it('deletes only what the user has seen the rule match, though another computer widens it', async () => {
  const { backend } = await renderRules(1, { prepare });
  const readRule = async () =>
    (await readFilterRules(backend)).find(({ filterName }) => filterName === 'Words');
  const before = await readRule();
  await button('Edit', row('Words')).click();
  await pickRadio('Delete permanently');
  await button('Continue').click();
  // Plays the other computer: the same rule without its conditions is stored while the editor is
  // open.
  const requestJson = JSON.stringify({ ...before, conditions: {} });
  await backend.requestAs(sampleEmail, 'SettingsSaveMailFilterRule', { requestJson });
  await saveRule();
  // Merging would give a rule that drops everything, so the conditions shown in the editor have to
  // win, together with the new action.
  expect(await readRule()).toMatchObject({
    conditions: before?.conditions,
    actions: { rule: 'drop' },
  });
});

it('completes the name of a forward target before it saves', async () => {
  const { backend } = await renderRules(1);
  await button('New rule').click();
  await nameField().fill('Holiday');
  await checkbox('Forward').click();
  // A name is typed and no suggestion picked, so the save must wait until the name has become an
  // address.
  await page.getByRole('combobox', { name: 'Forward to' }).fill('Jonas Adeyemi');
  await saveRule();
  const saved = (await readFilterRules(backend)).find(({ filterName }) => filterName === 'Holiday');
  expect(saved?.actions.forward).toMatchObject([{ email: 'jonas.adeyemi@northmere.example' }]);
});

it('shows the details of a rule', async () => {
  await renderRules(1, { prepare });
  await button('Details', row('Others')).click();
  // The stored range is 1500 to 9000, shown in rounded kilobytes.
  await shown(text('2 KB to 9 KB'));
  // `textContent` puts no space between a label and its content, hence `none ofAnn`. The pattern
  // also fixes the order: sender, forward target, reply.
  expect(dialog().element().textContent).toMatch(/Sender is none ofAnn <ann@.*bo@home.*Thanks/);
  await poll(() => findAccessibilityFaults(dialog().element())).toEqual([]);
});
