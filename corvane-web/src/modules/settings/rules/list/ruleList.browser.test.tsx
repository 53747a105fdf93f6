/*
 * Runs the rules page in a browser against a test backend, with the same tests for both
 * generations of rules. The table of `describe.each` supplies the request names and the way to
 * read the saved names, while branches on `generation` cover the forms where they differ. Tests of
 * backups close the page and render it again with the same backend, so whatever comes back must
 * have been stored. Failures are set up with `failNext` just before the action that they should
 * hit.
 */
import { colleagueEmail, sampleEmail, type TestBackend, unwrap } from 'corvane-testing/browser';
import { endDuring, findAccessibilityFaults, whenFormsKept } from 'corvane-testing/feature';
import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { CoreSDK } from '#web/hooks/index.ts';
import {
  button,
  checkbox,
  choose,
  dialog,
  failNext,
  gone,
  poll,
  row,
  shown,
  switchAccount,
  text,
  toggle,
} from '../../testing/renderSettings.tsx';
import {
  enter,
  group,
  nameField,
  pickFolder,
  readFilterRules,
  readMessageRules,
  renderRules,
  saveRule,
  select,
} from '../testing/ruleTesting.ts';

/**
 * Gives the form of the first backup in the storage, or undefined if there is none; the tests that
 * use it have one form open at a time.
 */
async function readForms({ deps }: CoreSDK) {
  const storage = await deps.getFormBackupStorage();
  const [item] = unwrap(await storage.list());
  return item && unwrap(await storage.get(item.id)).form;
}

/** As another computer does. */
async function switchOff(backend: TestBackend, name: string) {
  // Looks for the name among both generations, so that the caller need not say which one is being
  // tested. `prepare` creates its rules in both.
  const filter = (await readFilterRules(backend)).find(({ filterName }) => filterName === name);
  const rule = (await readMessageRules(backend)).find(({ displayName }) => displayName === name);
  await backend.requestAs(sampleEmail, 'SettingsUpdateMailFilterRuleStatus', {
    filterId: filter?.filterId ?? '',
    enabled: false,
  });
  await backend.requestAs(sampleEmail, 'SettingsSwitchUserMessageRule', {
    ruleId: rule?.id ?? '',
    on: false,
  });
}

// Keeps the keys as literal types through `as const`, as the request helpers are called with them.
describe.each([
  {
    generation: 1,
    loadKey: 'SettingsGetMailFilterRules',
    saveKey: 'SettingsSaveMailFilterRule',
    switchKey: 'SettingsUpdateMailFilterRuleStatus',
    readNames: async (backend: TestBackend) =>
      (await readFilterRules(backend)).map(({ filterName }) => filterName),
  },
  {
    generation: 2,
    loadKey: 'SettingsGetUserMessageRules',
    saveKey: 'SettingsSaveUserMessageRule',
    switchKey: 'SettingsSwitchUserMessageRule',
    readNames: async (backend: TestBackend) =>
      (await readMessageRules(backend)).map(({ displayName }) => displayName),
  },
] as const)('generation $generation', ({ generation, loadKey, saveKey, switchKey, readNames }) => {
  // Creates Alpha before Omega in both generations, whichever is tested; the test that moves a
  // rule relies on this order.
  async function prepare({ requestAs }: TestBackend) {
    for (const name of ['Alpha', 'Omega']) {
      const actions = { rule: 'general', disableOtherRule: '1' };
      await requestAs(sampleEmail, 'SettingsSaveMailFilterRule', {
        requestJson: JSON.stringify({ filterName: name, enabled: '1', conditions: {}, actions }),
      });
      await requestAs(sampleEmail, 'SettingsSaveUserMessageRule', {
        rule: {
          displayName: name,
          isEnabled: true,
          flowStage: 'INBOUND',
          matchExpression: { conjunction: 'ALWAYS' },
          actions: { markAsRead: true, stopProcessingRules: true },
        },
      });
    }
  }

  it('brings back a form that ended without warning for its own rule, until it is saved', async () => {
    const { sdk, backend, close } = await renderRules(generation, { prepare });
    await button('Edit', row('Omega')).click();
    await nameField().fill('Omega and all its tides');
    // The two forms keep the name under different keys. Only the name is expected in the backup,
    // since nothing else was edited.
    const nameKey = generation === 1 ? 'name' : 'displayName';
    // Must be awaited before closing, or the page could end before the backup is written.
    await whenFormsKept(sdk, [{ [nameKey]: 'Omega and all its tides' }]);
    close();

    const next = await renderRules(generation, { backend });
    // The backup belongs to Omega, so Alpha has to open with its own name and close without a
    // question.
    await button('Edit', row('Alpha')).click();
    await expect.element(nameField()).toHaveValue('Alpha');
    await button('Cancel').click();
    await gone(nameField());
    await button('Edit', row('Omega')).click();
    await expect.element(nameField()).toHaveValue('Omega and all its tides');
    // Changes the rule behind the open form. Saving the new name must not switch it on again,
    // which the check of the switch below proves.
    await switchOff(backend, 'Omega');
    await saveRule();
    expect(await readNames(backend)).toContain('Omega and all its tides');
    await expect.element(row('Omega').getByRole('switch')).not.toBeChecked();
    // A successful save has to remove the backup as well, or the old edits would come back the
    // next time.
    await whenFormsKept(next.sdk, []);
  });

  it('has one rule after a sudden end while it was saved, whose form is changed and saved again', async () => {
    const first = await renderRules(generation);
    // Read first, because the list may already have rules of its own; the final comparison then
    // expects exactly one more.
    const before = await readNames(first.backend);
    await button('New rule').click();
    await nameField().fill('Tides');
    if (generation === 1) await checkbox('Mark as read').click();
    else {
      await choose('Which mail the rule matches', 'None: every mail matches');
      await select(group('Action 1'), 'Type of action', 'Mark as read');
    }
    // Cuts the page off while the save is under way, so that it never learns the outcome, although
    // the backend may have stored the rule.
    await endDuring(first, saveKey, () => button('Save').last().click());

    const { backend, sdk } = await renderRules(generation, { backend: first.backend });
    await button('New rule').click();
    await expect.element(nameField()).toHaveValue('Tides');
    await nameField().fill('High tides');
    await saveRule();
    // Had the second save created another rule, both “Tides” and “High tides” would be in the
    // list. Sorting leaves the order out of the comparison.
    expect((await readNames(backend)).toSorted()).toEqual([...before, 'High tides'].toSorted());
    await whenFormsKept(sdk, []);
  });

  it('asks for another folder once that of a rule was deleted', async () => {
    const { sdk, backend } = await renderRules(generation);
    await button('New rule').click();
    await nameField().fill('Bills');
    if (generation === 1) await checkbox('Move to folder').click();
    else {
      await choose('Which mail the rule matches', 'None: every mail matches');
      await select(group('Action 1'), 'Type of action', 'Move to folder');
    }
    await pickFolder('Invoices');
    await saveRule();

    const getFolders = () => sdk.mailSDK.getNavigationRM().value.folders;
    const folderId = getFolders().find(({ name }) => name === 'Invoices')?.id ?? '';
    await backend.requestAs(sampleEmail, 'NavigateRemoveFolder', { folderId });
    // Brings the removal to the page, whose folders were loaded before it.
    await sdk.mailSDK.getNavigationRM().reloadFolderAndTag();
    await button('Edit', row('Bills')).click();
    // Clicks the button directly rather than through `saveRule`, since this save is expected to be
    // refused.
    await button('Save').last().click();
    await shown(text('Choose the folder to move mail to.'));
    await pickFolder('Spam');
    await saveRule();
  });

  it.each([
    ['Sender', 'combobox', 'Sender'],
    ['Subject', 'textbox', 'Keywords'],
    ['Forward', 'combobox', 'Forward to'],
  ] as const)(
    'has what is being typed into a list in the backup of its form: %s',
    async (part, role, name) => {
      const { sdk, backend, close } = await renderRules(generation);
      await button('New rule').click();
      if (generation === 1) await checkbox(part).click();
      else if (part === 'Forward') await select(group('Action 1'), 'Type of action', part);
      else await select(group('Condition 1'), 'What to test', part);
      await page.getByRole(role, { name, exact: true }).click();
      // Ends without Enter, so the text is not yet an entry of the list and can reach the backup
      // only as unfinished typing.
      await userEvent.keyboard('jonas.a');
      await poll(() => readForms(sdk)).toContain('jonas.a');
      close();

      await renderRules(generation, { backend });
      await button('New rule').click();
      // Looks for the text anywhere on the page, as it may return in the field or as an entry.
      await shown(text('jonas.a'));
    },
  );

  it('has the people who are being chosen for a condition in the backup of its form', async () => {
    const { sdk } = await renderRules(generation);
    await button('New rule').click();
    if (generation === 1) await checkbox('Sender').click();
    else await select(group('Condition 1'), 'What to test', 'Sender');
    await button('Choose people').first().click();
    await page.getByRole('button', { name: /^Ben Larsen/ }).click();
    // The choice counts for the backup while the dialog is still open, before it is confirmed.
    await poll(() => readForms(sdk)).toContain('ben.larsen');
    await button('Cancel').last().click();
    // Canceling the dialog has to take the choice out of the backup again.
    await poll(() => readForms(sdk)).not.toContain('ben.larsen');
  });

  // The height is measured before hovering and again once an arrow is really there; measured too
  // early, the second value would prove nothing.
  it('keeps its rows in place when the arrows of one show', async () => {
    await renderRules(generation, { prepare });
    await page.viewport(1100, 700);
    const alpha = row('Alpha');
    await shown(alpha);
    const { height } = alpha.element().getBoundingClientRect();
    await alpha.hover();
    await shown(button('Move down', alpha));
    expect(alpha.element().getBoundingClientRect().height).toBe(height);
  });

  it('switches, moves by keyboard, runs and deletes rules', async () => {
    const { backend } = await renderRules(generation, { prepare });
    const omegaSwitch = toggle('Use “Omega”');
    // Only the next request fails: the click shows the error and leaves the switch on, and the
    // same request then succeeds by keyboard.
    await failNext(backend, switchKey);
    await omegaSwitch.click();
    await shown(text(/error code/));
    await expect.element(omegaSwitch).toBeChecked();
    // Space reaches the switch only if it kept the focus after the failure.
    await userEvent.keyboard(' ');
    await expect.element(omegaSwitch).not.toBeChecked();

    // The mouse is over Omega, the last rule, which can only move up. Alpha could move down, but
    // is neither hovered nor focused.
    await gone(button('Move down'));
    expect(await findAccessibilityFaults('[data-settings-page]')).toEqual([]);
    // Takes the mouse off the rows, so that the arrows can come from keyboard focus alone.
    await button('New rule').hover();
    // Shift+Tab goes back from the switch to the button before it, which makes the focus visible
    // and the arrows appear. Tab returns to the switch, the next Tab reaches the arrow up, and
    // Enter moves Omega.
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Tab}{Tab}{Enter}');
    // Compares the last two names only, because other rules may come before them.
    await poll(async () => (await readNames(backend)).slice(-2)).toEqual(['Omega', 'Alpha']);
    // Focus is still in the row after the move, so its arrows show, now with the way down.
    await shown(button('Move down', row('Omega')));

    await checkbox('Alpha').click();
    await checkbox('Omega').click();
    // A failed run must keep the ticks, as the deletion of the selection below depends on Omega's.
    await failNext(backend, 'SettingsExecuteMailFilterRules');
    await button('Run on existing mail').click();
    await dialog().getByText('Inbox', { exact: true }).click();
    await button('Run').click();
    await shown(text(/SETTINGS_RUN_MAIL_FILTER_RULES_MANUALLY_FAILED/));

    // Deletes Alpha by its own button while it is ticked. The next confirmation then names Omega
    // alone, which shows that Alpha left the selection.
    await button('Delete', row('Alpha')).click();
    await button('Delete', dialog()).click();
    await gone(row('Alpha'));
    await gone(dialog());
    await button('Delete selected').click();
    await shown(text('Delete the rule “Omega”?'));
    await button('Delete', dialog()).click();
    await poll(() => readNames(backend)).not.toContain('Omega');
  });

  it('asks before a half-finished rule is lost', async () => {
    await renderRules(generation);
    // An untouched form closes at once, without a question.
    await button('New rule').click();
    await button('Cancel').click();
    await gone(nameField());

    await button('New rule').click();
    // Here a tick in this box is already an edit, and Escape has to ask like the buttons do.
    if (generation === 1) {
      await text('Also run this rule on existing mail').click();
      await userEvent.keyboard('{Escape}');
      await button('Keep editing').click();
      await gone(button('Keep editing'));
    }
    await nameField().fill('Tides');
    // Each way out has to ask, and declining must leave the name as it was typed.
    for (const leave of ['Cancel', generation === 1 ? 'Close' : 'Back']) {
      await button(leave).click();
      await button('Keep editing').click();
      await gone(button('Keep editing'));
      await expect.element(nameField()).toHaveValue('Tides');
    }
    await button('Cancel').click();
    await button('Discard').click();
    await gone(nameField());
  });

  it('keeps half a name that the user has left, and saves no rule without it', async () => {
    const { backend } = await renderRules(generation);
    await button('New rule').click();
    await nameField().fill('Tides');
    if (generation === 1) {
      await checkbox('Sender').click();
      await checkbox('Mark as read').click();
    } else {
      await select(group('Condition 1'), 'What to test', 'Sender');
      await select(group('Action 1'), 'Type of action', 'Mark as read');
    }
    const sender = page.getByRole('combobox', { name: 'Sender', exact: true });
    await enter(sender, 'ann@harbour.example');
    // Typed after a complete address and not entered, so the field holds one finished entry and
    // one unfinished.
    await userEvent.keyboard('jonas');
    await nameField().click();
    await button('Save').click();
    await shown(text("“jonas” isn't an email address"));
    // The refused save leads back to the field with the text still in it, ready to be completed.
    await expect.element(sender).toHaveFocus();
    await expect.element(sender).toHaveValue('jonas');
    await enter(sender, 'jonas.adeyemi@northmere.example');
    await saveRule();
    expect(await readNames(backend)).toContain('Tides');
  });

  // The failure is set up in `prepare`, before the page loads its rules. It hits one request, so
  // the retry succeeds and the toolbar appears.
  it('offers no change after a failed load', async () => {
    await renderRules(generation, { prepare: (backend) => failNext(backend, loadKey) });
    await shown(button('Retry'));
    await gone(button('New rule'));
    await button('Retry').click();
    await shown(button('New rule'));
  });

  it('carries no selection over to another account', async () => {
    await renderRules(generation, { prepare, accounts: [sampleEmail, colleagueEmail] });
    await checkbox('Alpha').click();
    await switchAccount(colleagueEmail);
    await gone(row('Alpha'));
    await expect.element(button('Delete selected')).toBeDisabled();
    // Switching back tells a dropped selection from one that was merely hidden while the other
    // account's rules were shown.
    await switchAccount(sampleEmail);
    await expect.element(checkbox('Alpha')).not.toBeChecked();
  });
});
