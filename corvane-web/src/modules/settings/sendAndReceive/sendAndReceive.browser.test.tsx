/*
 * Changes several options on the sending page, saves them, and checks both the stored settings and
 * the next new mail.
 */
import { expect, it } from 'vitest';
import {
  button,
  choose,
  renderSettings,
  save,
  shown,
  text,
  textbox,
  toggle,
} from '../testing/renderSettings.tsx';

it('gives the next mail the chosen options, and refuses a broken reply-to address', async () => {
  const { sdk, getUserSetting } = await renderSettings('send-receive');
  const storedMode = getUserSetting().sendReceiptMode;
  await choose('Keep in “Sent”', 'Only mail sent from other programs');
  await toggle('Always request a receipt').click();
  await textbox('Reply-to address').fill('desk@');
  await button('Save').click();
  await shown(text(/isn't a valid email address/));
  // The refusal holds back the whole form, including the valid receipt option.
  expect(getUserSetting().receiptAfterRead).toBeUndefined();

  await textbox('Reply-to address').fill('desk@northmere.example');
  await save();
  expect(getUserSetting().replyAddress).toBe('desk@northmere.example');
  // An untouched field must not overwrite what another client has stored since.
  expect(getUserSetting().sendReceiptMode).toBe(storedMode);
  const composer = sdk.mailSDK.createComposeNewMailRM({});
  await composer.init();
  // “Only mail sent from other programs” turns `saveToSendFolder` off, and `receiptAfterRead`
  // reaches the mail as `requireReceipt`.
  expect(composer.value.mailData).toMatchObject({ saveToSendFolder: false, requireReceipt: true });
  composer.dispose();
});
