/*
 * Drives two settings pages in a browser: the calendar link through creating, replacing and a
 * failed close, and the summary switch through a save.
 */
import { expect, it } from 'vitest';
import {
  button,
  dialog,
  failNext,
  poll,
  renderSettings,
  save,
  shown,
  text,
  textbox,
  toggle,
} from '../testing/renderSettings.tsx';

it('publishes the calendar, replaces its link, and keeps it when closing fails', async () => {
  const { backend } = await renderSettings('internet-calendar');
  // Gives undefined while no link field is on the page, so polling can go on until one appears.
  const readLink = () => textbox('Link').query()?.getAttribute('value');
  await button('Create a link').click();
  await poll(readLink).toMatch(/^http/);
  const first = readLink();

  await button('Replace the link').click();
  // The page button and the confirming button share a label, so the second click is limited to the
  // dialog.
  await button('Replace the link', dialog()).click();
  await poll(readLink).not.toBe(first);
  const second = readLink();

  await failNext(backend, 'SettingGeneralCloseInternetCalendar');
  await button('Stop publishing').click();
  await button('Stop publishing', dialog()).click();
  await shown(text(/error code/));
  expect(readLink()).toBe(second);
});

it('saves the summary setting where the organisation offers summaries', async () => {
  const { sdk } = await renderSettings('ai-summary', {
    features: { enableAIMailSummaryFromOrg: true },
  });
  await toggle('Summarise mail').click();
  await save();
  // One click ends at false, so the setting was on before it.
  expect(sdk.settingsSDK.settingsV2.peek(['enableAIMailSummary'])).toEqual({
    enableAIMailSummary: false,
  });
});
