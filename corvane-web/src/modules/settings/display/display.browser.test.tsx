/*
 * Checks the display settings in a browser against a test backend. Three of the tests change
 * controls on the settings page, save, and look for the effect in the mail or calendar tab. The
 * first only compares default values, and the last makes a request fail to see the notice and its
 * retry.
 */
import { userSettingDefaults } from 'corvane-core-sdk';
import { settingsV2Defaults } from 'corvane-request-routes';
import { sampleEmail, unwrap } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import {
  button,
  choose,
  failNext,
  gone,
  pickRadio,
  poll,
  renderSettings,
  save,
  shown,
  text,
  toggle,
} from '../testing/renderSettings.tsx';
import { completeDisplay } from './displayData.ts';

it('starts complete for an account that has stored nothing', () => {
  // Both sets of defaults are merged in the order the page uses. Members that aren't listed here
  // may be present with any value.
  expect({ ...completeDisplay(userSettingDefaults), ...settingsV2Defaults }).toMatchObject({
    priorDisplayNameRcpType: '1',
    mailSplitModeV5: 'vertical',
    sessionMode: true,
    editorFont: { family: '', size: '', color: '' },
    weekStart: 0,
    pageDensity: 'COMFORTABLE',
    attachmentPosition: 'TOP',
    attachmentPreviewOpenMode: 'MODAL',
  });
});

it('changes the mail list and the reading pane', async () => {
  const { backend } = await renderMainWindow({ url: '/settings?menuId=display-setting' });
  await toggle('Preview text').click();
  await pickRadio('Above the text');
  await save();

  // The mail needs a body and a file: the body text proves that the preview is off, and the file
  // gives a card whose place can be measured.
  await backend.control.receiveMail({
    email: sampleEmail,
    from: { email: 'omar@harbour.example' },
    subject: 'Tide tables',
    body: 'High water at noon',
    fileNames: ['tides.txt'],
  });
  await page.getByRole('tab', { name: 'Mail', exact: true }).click();
  const list = page.getByRole('grid', { name: 'Mail list' });
  await shown(list.getByText('Tide tables'));
  // The subject has been waited for, so the row exists by now and the missing text isn't just a
  // list that is still empty.
  expect(list.element().textContent).not.toContain('High water');

  await list.getByText('Tide tables').click();
  const card = page.getByRole('button', { name: /tides\.txt/ }).last();
  await shown(card);
  // Without an iframe the top counts as 0. Minus the top of a card further down, that is negative,
  // so the poll goes on until the body is there.
  const bodyTop = () => document.querySelector('article iframe')?.getBoundingClientRect().top ?? 0;
  // The higher element has the smaller top: a card at 200 and a body at 300 give 100, which is
  // above zero.
  await poll(() => bodyTop() - card.element().getBoundingClientRect().top).toBeGreaterThan(0);
});

it('changes whose name a mail shows, and the look of conversations', async () => {
  const { backend, sdk } = await renderMainWindow({ url: '/settings?menuId=display-setting' });
  const from = { email: 'omar@harbour.example', name: 'O. Haddad' };
  // The contact has the sender's address but another name, so the name on screen tells which
  // choice is in force.
  const basicInfo = { email: from.email, name: 'Harbour master' };
  // The shared session id makes the two mails one conversation, as the check of its look needs.
  const mail = { email: sampleEmail, from, subject: 'Tide tables', sessionId: 'tide' };
  await backend.control.receiveMail(mail);
  await backend.control.receiveMail(mail);
  const openTab = (name: string) => page.getByRole('tab', { name }).first().click();
  const list = page.getByRole('grid', { name: 'Mail list' });
  // Gives null until a conversation's mail is on the page; the poll simply reads again.
  const readRadius = () => {
    const item = document.querySelector('[data-session-mail]');
    return item && getComputedStyle(item).borderRadius;
  };

  // The toggle for bubbles is visible only while sessionMode is on, so the test sets the mode
  // itself.
  unwrap(await sdk.globalConfigSDK.updateUserSettingAsync({ sessionMode: true }));
  await openTab('Mail');
  await shown(list.getByText('O. Haddad').first());
  unwrap(await sdk.peopleSDK.saveContact({ basicInfo, extraFields: {}, tagIds: [] }));
  await list.getByText('Harbour master').first().click();
  await poll(readRadius).toBe('0px');

  await openTab('Settings');
  await toggle('Show mails as bubbles').click();
  await pickRadio('As written in the mail');
  await save();
  await openTab('Mail');
  await shown(list.getByText('O. Haddad').first());
  await poll(readRadius).toBe('16px');
  await gone(text('Harbour master'));
});

it('changes the first day of the calendar’s week', async () => {
  await renderMainWindow({ url: '/settings?menuId=display-setting' });
  await choose('Week starts on', 'Saturday');
  await save();
  await page.getByRole('tab', { name: 'Calendar', exact: true }).click();
  await poll(() => document.querySelector('.vsg-header')?.textContent).toContain('Sat');
});

it('says when it shows defaults for settings that failed to load', async () => {
  await renderSettings('display-setting', {
    // The failure is arranged before the page is rendered, because the page reads these settings
    // as it opens.
    prepare: (backend) => failNext(backend, 'SettingsV2GetSettings'),
  });
  await shown(text(/couldn't be loaded/));
  // Only one request was set to fail, so this second read works and the notice goes away.
  await button('Retry').click();
  await gone(text(/couldn't be loaded/));
});
