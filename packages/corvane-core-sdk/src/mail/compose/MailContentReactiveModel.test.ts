/*
 * Edits a compose model through its setters, then compares the shown mail data with what returns
 * once separated sending is off.
 */
import { expect, it } from 'vitest';
import { MailContentReactiveModel } from './MailContentReactiveModel.ts';

const user = (id: string, name = '') => ({ email: `${id}@a.example`, name });

it('edits the merged list of a separated send without losing the original split', () => {
  const content = new MailContentReactiveModel();
  content.setFields({
    toRecipients: [user('a')],
    ccRecipients: [user('b'), user('A')],
    bccRecipients: [user('c')],
    separatedSend: true,
  });
  expect(content.value.mailData).toMatchObject({
    toRecipients: [],
    ccRecipients: [],
    bccRecipients: [user('a'), user('b'), user('c')],
  });

  // The edited a replaces its entry in To and also A in Cc, since addresses match regardless of
  // case. The omitted b drops out of Cc, and the doubled d is new, so it lands in Bcc once.
  content.setBcc([user('a', 'Ann'), user('c'), user('d'), user('d')]);
  content.setFields({ separatedSend: false });
  expect(content.value.mailData).toMatchObject({
    toRecipients: [user('a', 'Ann')],
    ccRecipients: [user('a', 'Ann')],
    bccRecipients: [user('c'), user('d')],
  });
});

it('switches the chat notification off for good when a mail becomes confidential', () => {
  const content = new MailContentReactiveModel();
  content.setFields({ sendToIM: true });
  content.setConfidentialMailConfig({ operationForbidden: true });
  // Clearing the config leaves `sendToIM` untouched, so the false from the call before remains.
  content.setConfidentialMailConfig(undefined);
  expect(content.value.mailData.sendToIM).toBe(false);
});
