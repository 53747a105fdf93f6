/*
 * Combines the user's S/MIME choice with the certificates of the sender and the recipients. The
 * sender's identity is loaded whenever the address changes, and recipients are checked in the
 * background while encryption is chosen. Both feed the warnings in the window. A send calls
 * `resolveSendConfig`, which doesn't rely on these background results being there, but loads or
 * checks what it needs.
 */
import type { SmimeSendMailConfig } from 'corvane-core-sdk';
import { ok } from 'corvane-err-utils';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { useCopyText, useCoreSDK } from '#web/hooks/index.ts';
import { getAllRecipients } from '../../composer/sendChecks.ts';
import type { Composer } from '../../tabs/composeWindows.ts';
import {
  createCertificateCheck,
  isUsable,
  type RecipientCertificate,
} from './createCertificateCheck.ts';
import { loadSenderIdentity, type SenderIdentity } from './loadSenderIdentity.ts';
import { noSmime, resolveSmimeSend } from './smimeSend.ts';

export type SmimeSetting = ReturnType<typeof useSendMailSmimeSetting>;

/** The window's S/MIME choice, and how much of it the sender's and recipients' certificates allow. */
export function useSendMailSmimeSetting(composer: Composer) {
  const { peopleSDK, settingsSDK } = useCoreSDK();
  const copyText = useCopyText();
  const [identity, setIdentity] = useState<SenderIdentity>();
  const [certificates, setCertificates] = useState<readonly RecipientCertificate[]>();
  // Reads the composer at the time of the call, so a call after an await sees recipients that were
  // added meanwhile.
  const getEmails = () => getAllRecipients(composer.value.mailData).map(({ email }) => email);
  const { from, smimeChoice: userChoice } = composer.value.mailData;
  const senderEmail = from?.email;

  useEffect(() => {
    if (!senderEmail) return;
    // The cleanup clears this, so that a slow answer for an earlier sender can't replace the
    // identity of the present one.
    let isCurrent = true;
    void loadSenderIdentity(settingsSDK, senderEmail).then((loaded) => {
      if (isCurrent) setIdentity(loaded.isOk() ? loaded.value : undefined);
    });
    return () => {
      isCurrent = false;
    };
  }, [settingsSDK, senderEmail]);

  // The check holds its results in a closure. Without the memo, each render would create a new one
  // and lose them.
  const runCheck = useMemo(
    () => createCertificateCheck((emails) => peopleSDK.getContactSMIMEPublicKeys(emails)),
    [peopleSDK],
  );
  async function checkRecipientCertificates(options?: { ignoreCache?: boolean }) {
    const emails = getEmails();
    const checked = await runCheck(emails, options);
    // Drops the result for the window if the recipients changed during the lookup. The caller
    // still gets what was checked.
    if (checked.isOk() && emails.join() === getEmails().join()) setCertificates(checked.value);
    return checked;
  }

  async function haveAllCertificates(sheetRecipients: readonly string[] | undefined) {
    // Recipients of a sheet aren't those in the window, so their results don't go into
    // `certificates`.
    const checked = sheetRecipients
      ? await runCheck(sheetRecipients)
      : await checkRecipientCertificates();
    return checked.isOk() && checked.value.every(isUsable);
  }

  // The user's own choice wins, then the sender's defaults. Until those are loaded, S/MIME is off.
  const choice = userChoice ?? identity?.defaults ?? noSmime;
  const emails = getEmails();
  // `getEmails` returns a new array on each render, but a joined string stays equal while the
  // addresses do, so the effect runs only on a real change. Undefined means that encryption is off
  // and no check is needed.
  const emailsToCheck = choice.encryptEnabled ? emails.join() : undefined;
  const checkInBackground = useEffectEvent(() => void checkRecipientCertificates());
  useEffect(() => {
    if (emailsToCheck !== undefined) checkInBackground();
  }, [emailsToCheck]);

  // Filters older results by the present recipients, so that a removed address leaves the warning
  // at once, before the next check is done.
  const unusableRecipients = (certificates ?? [])
    .filter((item) => choice.encryptEnabled && emails.includes(item.email) && !isUsable(item))
    .map(({ email }) => email);

  return {
    /** Whether the sender has a certificate, without which there is nothing to choose. */
    hasIdentity: identity?.hasCertificate ?? false,
    /** Set if the mail is to be signed, and the sender has nothing to sign it with. */
    unverifiableSender:
      choice.signatureEnabled && identity?.email === senderEmail && !identity?.canProveSender
        ? senderEmail
        : undefined,
    smimeComposeUserSetting: choice,
    updateSmimeComposeUserSetting: (next: SmimeSendMailConfig) => composer.setSmimeChoice(next),
    checkRecipientCertificates,
    unusableRecipients,

    copyUnusableRecipients: () => copyText(unusableRecipients.join('\n')),

    /**
     * What a send applies to the mail as it is now. Waits for lookups that are still missing. A mail
     * merge goes to the recipients of its sheet.
     */
    async resolveSendConfig(sheetRecipients?: readonly string[]) {
      const email = composer.value.mailData.from?.email ?? '';
      // Uses the loaded identity only if it belongs to the present sender. If it is still loading,
      // failed or is for another address, it is requested again here.
      const loaded =
        identity?.email === email ? ok(identity) : await loadSenderIdentity(settingsSDK, email);
      return resolveSmimeSend({
        userChoice,
        loaded,
        lastChoice: choice,
        // Passed as a function, so that the lookup runs only if the choice asks for encryption and
        // the sender has a certificate.
        haveAllCertificates: () => haveAllCertificates(sheetRecipients),
      });
    },
  };
}
