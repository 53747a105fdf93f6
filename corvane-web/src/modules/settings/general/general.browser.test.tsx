/*
 * Drives the general settings pages in a real browser and checks what ends up stored, not just
 * what the page shows. Most cases open a page through renderSettings, operate its controls by
 * their visible names, save, and then read the user settings, the settings SDK, the folder data or
 * localStorage. The reminder case starts the main window with two accounts instead, because it
 * depends on which account the page is showing.
 */
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { colleagueEmail, sampleEmail } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  button,
  checkbox,
  gone,
  pickRadio,
  poll,
  renderSettings,
  save,
  shown,
  switchAccount,
  text,
  textbox,
  toggle,
} from '../testing/renderSettings.tsx';

/**
 * The offset is in minutes: 540 / 60 = 9 hours, which matches the (UTC +09:00) label expected
 * below.
 */
const forceMainTimeZone = { timeZone: 'Asia/Tokyo', utcOffsetMinutes: 540 };

// The two edits are written through different calls, updateTimeZone and settingsV2.update, so both
// stores are checked after the one save.
it('changes the time zone and the travel reminder in one save', async () => {
  const { sdk, getUserSetting } = await renderSettings('time-zone');
  await page.getByRole('combobox', { name: 'Time zone' }).fill('Tokyo');
  await userEvent.keyboard('{Enter}');
  await toggle('Ask when I travel').click();
  await save();
  expect(getUserSetting()).toMatchObject({
    timeZoneIdV2: 'Asia/Tokyo',
    extraTimeZoneEnable: false,
  });
  // The field is inverted: it starts switched on, the click switches it off, and the stored
  // disable flag becomes true.
  expect(sdk.settingsSDK.settingsV2.peek(['disableTimeZoneChangeReminder'])).toEqual({
    disableTimeZoneChangeReminder: true,
  });
});

// No second zone is picked after Show, so the stored id proves the fallback to the main zone.
// Hiding sends just the disabled flag, and the checks expect the zone and its label to be cleared
// by that alone.
it('with a fixed zone, starts the second zone on it, and forgets both on hiding', async () => {
  const { getUserSetting } = await renderSettings('time-zone', { features: { forceMainTimeZone } });
  await pickRadio('Show');
  await textbox('Its label in the calendar').fill('Yard');
  await save();
  expect(getUserSetting()).toMatchObject({
    extraTimeZoneIdV2: 'Asia/Tokyo',
    extraTimeZoneDesc: 'Yard',
  });
  await pickRadio('Hide');
  await button('Save').click();
  // The click on Save resolves before the settings have necessarily changed, so the expectation is
  // polled.
  await poll(getUserSetting).toMatchObject({ extraTimeZoneIdV2: '', extraTimeZoneDesc: '' });
});

it('only names a fixed zone when there is no calendar', async () => {
  await renderSettings('time-zone', {
    features: { forceMainTimeZone, disableCalendarEntrance: true },
  });
  await shown(text('(UTC +09:00) Tokyo'));
  await gone(button('Save'));
});

// Reloading the folders replaces what the page changed locally, so the final checks see what was
// really saved.
it('mutes a folder, also after the folders have been loaded again', async () => {
  const { sdk } = await renderSettings('notifications', {
    prepare: ({ requestAs }) =>
      requestAs(sampleEmail, 'NavigateCreateFolder', {
        name: 'Pilots',
        parentId: SystemFolderIds.inbox,
      }),
  });
  await shown(checkbox('Projects / Quay 4'));
  await checkbox('Inbox / Pilots').click();
  await checkbox('Inbox').click();
  await save();
  const navigation = sdk.mailSDK.getNavigationRM();
  await navigation.reloadFolderAndTag();
  // System folders are filtered out here and the inbox is checked by its id. As toMatchObject also
  // compares array lengths, this proves that Pilots is the one muted user folder and that muting
  // the inbox left the others alone.
  const muted = navigation.value.folders.filter(({ notify, isSystem }) => !notify && !isSystem);
  expect(navigation.value.foldersIdMap[SystemFolderIds.inbox]?.notify).toBe(false);
  expect(muted).toMatchObject([{ name: 'Pilots' }]);
});

// The address opens the page for the second account, where the reminder switch must be missing
// although the rest of the page is there. Waiting for the New mail switch first keeps the absence
// check from passing on a page that has not rendered yet.
it('offers the switch for reminders on the account that they follow', async () => {
  const { backend } = await renderMainWindow({
    accounts: [sampleEmail, colleagueEmail],
    url: `/settings?menuId=notifications&accountId=${encodeURIComponent(colleagueEmail)}`,
  });
  await shown(toggle('New mail'));
  await gone(toggle('Event reminders'));
  await switchAccount(sampleEmail);
  await toggle('Event reminders').click();
  await save();
  const keys = ['disableCalendarNotification'];
  const { settings } = await backend.requestAs(sampleEmail, 'SettingsV2GetSettings', { keys });
  expect(settings).toEqual({ disableCalendarNotification: true });
});

// Each switch starts on and is turned off. The first three keys are worded as the opposite of
// their switch and so store true, while the editor key has the same sense as its switch and stores
// false.
it.each([
  ['shortcut', 'Ask before sending', 'compose-shortcut-single-press-send', 'true'],
  ['mail-table-tools', 'Table tools', 'mail-table-tools-disabled', 'true'],
  ['mail-body-renderer-v2', 'New reading view', 'mail-body-renderer-v2-disabled', 'true'],
  ['editor-v2', 'New editor', 'desktop-editor-v2-enabled', 'false'],
])('keeps the switch of %s on this computer', async (menuId, name, key, stored) => {
  await renderSettings(menuId);
  await expect.element(toggle(name)).toBeChecked();
  await toggle(name).click();
  await expect.element(toggle(name)).not.toBeChecked();
  expect(localStorage.getItem(key)).toBe(stored);
});
