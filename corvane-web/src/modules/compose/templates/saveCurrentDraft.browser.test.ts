import { initialized, setUpCompose, unwrap } from 'corvane-testing/browser';
import { expect, it } from 'vitest';
import { saveCurrentDraft } from './createShowTemplate.ts';

it('returns the latest draft when an automatic save replaces its own', async () => {
  const { mailSDK, holdNext } = await setUpCompose();
  const compose = await initialized(mailSDK.createComposeNewMailRM({ subject: 'Berth 12' }));
  const held = holdNext('MailSaveMail');
  const saving = saveCurrentDraft(compose);
  await held.handled;
  compose.setSubject('Berth 13');
  void compose.saveDraft();
  held.release();
  // Each save gives the draft a new id.
  const { draftMailId } = unwrap(await saving);
  expect(draftMailId).toBe(compose.value.draftInfo.draftMailId);
});
