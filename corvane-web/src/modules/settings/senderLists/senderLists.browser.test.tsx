import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { sampleEmail } from 'corvane-testing/browser';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  button,
  checkbox,
  dialog,
  gone,
  renderSettings,
  row,
  shown,
  text,
  textbox,
} from '../testing/renderSettings.tsx';
import { checkInputValueValid } from './checkInputValueValid.ts';

it.each([
  [undefined, false],
  ['  ', false],
  ['offers', false],
  ['two words.example', false],
  [' Known@Spam.example ', false],
  ['listed.example', false],
  ['new@spam.example', true],
  ['spam.example', true],
  ['@spam.example', true],
])('accepts %j as a new entry: %s', (entry, isValid) => {
  expect(checkInputValueValid(entry, ['known@spam.example', '@listed.example'])).toBe(isValid);
});

it('adds several entries that are typed one right after another', async () => {
  const { backend } = await renderSettings('blacklist');
  const request = 'SettingsAntiSpamAddBlackWhiteList';
  const entry = textbox('Email address or domain');
  await backend.control.hold({ request });
  await entry.click();
  await userEvent.keyboard('one.example{Enter}{Enter}two.example{Enter}thr');
  await backend.control.failNext({ request, failure: { status: 400 } });
  await backend.control.release({ request });
  await shown(row('two.example'));
  await shown(text(/^one\.example: /));
  await expect.element(entry).toHaveValue('thr');
  await button('Trusted senders').click();
  await button('Keep editing').click();
  await expect.element(entry).toHaveValue('thr');
});

it('sends the mail of a blocked domain to spam, until it is removed', async () => {
  const { backend, receiveFrom } = await renderSettings('blacklist');
  async function findFolder() {
    const mailId = await receiveFrom('deals@bargains.example');
    return (await backend.requestAs(sampleEmail, 'MailLoadMail', { mailId })).data?.folderId;
  }
  await textbox('Email address or domain').fill('bargains.example');
  await userEvent.keyboard('{Enter}');
  await shown(row('bargains.example'));
  expect(await findFolder()).toBe(SystemFolderIds.spam);

  await textbox('Email address or domain').fill('Bargains.example');
  await button('Add').click();
  await shown(text('This sender is on the list already.'));

  await textbox('Email address or domain').fill('offers.example');
  await userEvent.keyboard('{Enter}');
  await button('Remove', row('offers.example')).click();
  await shown(text('Remove offers.example from “Blocked senders”?'));
  await button('Remove', dialog()).click();
  await gone(row('offers.example'));
  await expect.element(button('Remove', row('bargains.example'))).toHaveFocus();

  await checkbox('bargains.example').click();
  await button('Remove selected').click();
  await button('Remove', dialog()).click();
  await gone(row('bargains.example'));
  expect(await findFolder()).toBe(SystemFolderIds.inbox);
});
