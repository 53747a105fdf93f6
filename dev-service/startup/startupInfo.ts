/*
 * Builds the one object that tells a client who is signed in and what the service offers. The
 * mailbox yields two settings and the attachment limit, the account yields the identity and stored
 * settings, and the origin and request language shape links and a label. `timeZone` adds the zone
 * of the running process, and the account's own settings are merged over the profile last.
 */
import { domainOf } from 'corvane-spec';
import { readSettingsV2 } from '../handlers/settingsV2Handlers.ts';
import { getRequestLanguage } from '../http/requestLanguage.ts';
import { readAccountPolicy } from '../mailbox/accountPolicy.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { translateTexts } from '../sample/translateTexts.ts';
import type { Account } from '../state/AccountStore.ts';

const megabyte = 1024 * 1024;

/** The record with which the service configures a client for one user. */
export function startupInfo(
  mailbox: Mailbox,
  account: Account,
  origin: string,
  delegateLoginEmail?: string,
) {
  const { attachmentPosition, enableCheckMailFromOtherAccounts } = readSettingsV2(mailbox);
  const browserSessionKey = account.secret;
  const domain = domainOf(account.email);
  // In `userProfile` the spread of `account.settings` stands last, so a stored setting replaces a
  // default of the same name: an `attachToken` among the settings wins over `account.secret`. The
  // merge is shallow, so a stored `timeZone` replaces the whole object. For `attachSizeLimit`,
  // `??` lets a policy value of 0 stand and falls back to 52,428,800 bytes only when there is
  // none.
  return {
    browserSessionKey,
    environment: {
      serviceVersion: '13.2.0',
      browserSessionKey,
      pollUrlPath: '/push/wait',
      longConfig: {
        attachCountLimit: 100,
        attachSizeLimit: readAccountPolicy(mailbox).attachSizeLimit ?? 50 * megabyte,
        netdiskItemSizeLimit: 5 * 1024 * megabyte,
        rcpCountLimit: 500,
      },
      booleanConfig: {
        autoForwardTwoStepEnable: true,
        bigAttachEnable: true,
        businessSignatureEnable: true,
        comboGroupEnable: true,
        contactCompanyEnable: true,
        domainSharedContactsEnable: true,
        netdiskShareEnable: true,
      },
      booleanConfigV2: { clientPasswordEnable: true, securityMobileEnable: true },
      stringConfig: {
        adviceEmail: `feedback@${domain}`,
        helpLink: `${origin}/help`,
        phishingHelpUrl: `${origin}/help`,
        updateLogLink: `${origin}/releaseNotes`,
        headerCustomLinks: JSON.stringify([
          { content: translateTexts('Tide tables', getRequestLanguage()), link: `${origin}/tides` },
        ]),
        linkAllowlist: JSON.stringify({
          domains: [domain],
          systemAccount: [`postmaster@${domain}`],
        }),
        internetCalUrl: `${origin}/calendar.ics?owner={email}&id={calId}`,
        mailgroupDomain: domain,
        securityCustomView: 'default',
        netdiskDownloadUrl: '/attachment/gdown',
        netdiskPackageDownloadUrl: '/attachment/gpack',
      },
      previewExt: ['doc', 'docx', 'gif', 'jpeg', 'jpg', 'pdf', 'png', 'pptx', 'txt', 'xlsx'],
      invalidAttachExt: ['bat', 'cmd', 'com', 'exe', 'scr'],
    },
    userProfile: {
      email: account.email,
      loginEmail: account.email,
      delegateLoginEmail,
      defaultSenderEmail: account.email,
      displayName: account.displayName,
      domain,
      aliases: [],
      attachToken: account.secret,
      autoForwardEnable: true,
      avatarAddr: '',
      admin: false,
      migrateStatus: '0',
      sessionMode: false,
      ...timeZone(),
      ...account.settings,
    },
    userSettings: { attachmentPosition, enableCheckMailFromOtherAccounts },
    domainConfig: { pageLogoPrompt: '', blankImagePath: '' },
  };
}

/** People who try the client out live in the zone of their own machine. */
function timeZone() {
  const id = Intl.DateTimeFormat().resolvedOptions().timeZone;
  // `getTimezoneOffset` counts minutes and is negative east of UTC, so the sign is turned and
  // minutes become milliseconds: UTC+2 gives -120, then 7,200,000. It holds for the present moment
  // and shifts with daylight saving time.
  const offset = -new Date().getTimezoneOffset() * 60_000;
  return { timeZone: { id, offset, startDayOfWeek: 1 }, timeZoneIdV2: id };
}
