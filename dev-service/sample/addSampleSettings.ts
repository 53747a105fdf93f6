/*
 * Fills the settings pages: certificates, delegations, mail rules, sign-in security, activity
 * logs, a forwarding target and a finished migration. Certificates and delegations concern several
 * accounts and look up each mailbox through the service, while the rest goes to the one mailbox
 * passed in. Times are counted from now, so that what is valid or expired stays so whenever the
 * sample is created. The rules need the ids of folders and tags that already exist.
 */
import type { SharedMember } from 'corvane-request-routes';
import { securityQuestions } from '../handlers/settings/identityHandlers.ts';
import { SystemFolder } from '../mailbox/folders.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { ServiceContext } from '../ServiceContext.ts';
import { type Activity, activityLog, describeMail } from '../settings/activityLog.ts';
import { writeDelegates } from '../settings/delegates.ts';
import { autoForward } from '../settings/mailSettings.ts';
import { createMigration, migrations } from '../settings/migrations.ts';
import { filterRules, messageRules } from '../settings/rules.ts';
import {
  clientPasswords,
  devices,
  hashAnswers,
  mcpTokens,
  otpMethods,
  security,
} from '../settings/security.ts';
import { smimeOf } from '../settings/smime.ts';
import { clara, colleagues, jonas, mei, weather } from './people.ts';
import type { SampleIds } from './SampleMail.ts';

const day = 24 * 60 * 60 * 1000;
/**
 * Negative days lie in the past, and fractions count: -0.3 is 7.2 hours ago.
 */
const inDays = (days: number) => new Date(Date.now() + days * day).toISOString();

/** Call it once the mailbox holds its mail, which the logs describe. */
export function addSampleSettings(service: ServiceContext, mailbox: Mailbox, ids: SampleIds): void {
  addCertificates(service);
  addDelegations(service);
  addRules(mailbox, ids);
  addSecurity(mailbox);
  addActivities(mailbox);
  // The target is listed but switched off.
  autoForward.patch(mailbox, {
    targets: [{ itemId: 'home', email: 'c.whitfield@postbox.example', isOn: false }],
  });
  // The spread comes first, so the count replaces the one a new migration has, if any.
  migrations.write(mailbox, [
    { ...createMigration('clara@harbourmail.example', 'COMPLETED'), finishedCount: 120 },
  ]);
}

function addCertificates({ mailboxOf }: ServiceContext): void {
  for (const { email, name } of colleagues) {
    const mailbox = mailboxOf(email);
    // An account without a mailbox is passed over, and the others still get their certificate.
    if (!mailbox) continue;
    const id = `certificate:${email}`;
    // The active identity must name the id of a listed one, so both use the same constant. Signing
    // and encrypting start switched off.
    smimeOf(email).write(mailbox, {
      identities: [
        {
          id,
          subject: name,
          issuer: 'Northmere Staff CA',
          notBefore: inDays(-140),
          notAfter: inDays(590),
        },
      ],
      config: { activeIdentityId: id, signatureEnabled: false, encryptEnabled: false },
    });
  }
}

function addDelegations(service: ServiceContext): void {
  // Describes an approved grant to send on behalf of the owner, and the rest overrides it. The
  // address is derived from the name by replacing its first space with a dot, so it fits names of
  // two words.
  const grant = (name: string, rest: Partial<SharedMember> = {}): SharedMember => ({
    name,
    type: 'USER',
    source: 'USER',
    status: 'APPROVED',
    relationships: ['SEND_ON_BEHALF'],
    value: `${name.toLowerCase().replace(' ', '.')}@northmere.example`,
    ...rest,
  });
  // The keys are the owners who give access, and the names inside are those who receive it. Clara
  // can thus be seen on both sides: with access to Mei's mailbox, with a pending grant from Jonas,
  // and as an owner with three grants.
  const grantsByOwner = {
    [mei.email]: [grant(clara.name, { relationships: ['SEND_ON_BEHALF', 'LOGIN'] })],
    [jonas.email]: [
      grant(clara.name, { status: 'PENDING', relationships: ['SEND_ON_BEHALF', 'LOGIN'] }),
    ],
    [clara.email]: [
      grant('Aisha Karim', { sendMimeType: { email: false, calendar: true } }),
      grant('Ben Larsen', { status: 'PENDING', relationships: ['SEND_AS', 'LOGIN'] }),
      grant('Katrin Vogel', { source: 'ADMIN', relationships: ['LOGIN'] }),
    ],
  };
  for (const [email, grants] of Object.entries(grantsByOwner)) {
    const owner = service.mailboxOf(email);
    // Owners without a mailbox are skipped.
    if (owner) writeDelegates(service, owner, grants);
  }
}

function addRules(mailbox: Mailbox, ids: SampleIds): void {
  // The condition below needs this object as its data, next to an operation of its own. Both
  // phrases share one string, separated by a semicolon.
  const subject = {
    operation: 'include',
    keyword: 'Remittance advice;Payment received',
    caseSensitive: '0',
  } as const;
  // Files matching mails in the folder for paid invoices, whose id must come from this mailbox.
  filterRules.write(mailbox, [
    {
      filterId: 'payments',
      filterName: 'File payment confirmations',
      enabled: '1',
      conditions: { subject: { operation: 'include', data: subject } },
      actions: { rule: 'general', saveToFolder: ids.paid, setFlag: '1', disableOtherRule: '0' },
    },
  ]);
  // Two rules of the newer shape, with conditions in groups: an enabled one for inbound mail that
  // assigns the safety tag, and a disabled one for outbound mail that moves it to the permits
  // folder.
  messageRules.write(mailbox, [
    {
      id: 'storms',
      displayName: 'Storm warnings',
      isEnabled: true,
      flowStage: 'INBOUND',
      matchExpression: {
        conjunction: 'AND',
        groups: [
          {
            conjunction: 'AND',
            conditions: [
              { fromAddresses: [weather.email] },
              { subjectContainsWords: ['gale', 'storm'] },
            ],
          },
        ],
      },
      actions: { assignTags: [ids.safety], markAsFollowUp: true },
    },
    {
      id: 'permits',
      displayName: 'File permit applications',
      isEnabled: false,
      flowStage: 'OUTBOUND',
      matchExpression: {
        conjunction: 'AND',
        groups: [
          {
            conjunction: 'AND',
            conditions: [{ toContainsWords: ['harbour-authority'] }, { hasAttachments: true }],
          },
        ],
      },
      actions: { moveToFolder: ids.permits },
    },
  ]);
}

function addSecurity(mailbox: Mailbox): void {
  // Takes the first and the third question and skips the second, so the list must hold at least
  // three.
  const [question1, , question2] = securityQuestions;
  // The answers are hashed in the order of the questions, and only the hash is stored. Swapping
  // the questions means swapping the answers too.
  security.patch(mailbox, {
    mobile: '00447700900412',
    mfaEnabled: true,
    passwordUpdateTime: inDays(-74),
    questions: { question1, question2, answersHash: hashAnswers(mailbox, 'Saltmarsh', 'Bosun') },
  });
  otpMethods.write(mailbox, [{ id: 'phone', name: 'Clara’s phone', createTime: inDays(-210) }]);
  clientPasswords.write(mailbox, [
    {
      id: 'phone',
      description: 'Mail on my phone',
      createTime: inDays(-180),
      expireTime: new Date(0).toISOString(),
    },
    {
      id: 'scanner',
      description: 'Office scanner',
      createTime: inDays(-20),
      expireTime: inDays(70),
    },
  ]);
  // One token has 78 days left, the other ran out 15 days ago, so the list shows both states.
  mcpTokens.write(mailbox, [
    {
      id: 'planner',
      comment: 'Berth planning assistant',
      createTime: inDays(-12),
      expireTime: inDays(78),
    },
    {
      id: 'trial',
      comment: 'Trial on the laptop',
      createTime: inDays(-45),
      expireTime: inDays(-15),
    },
  ]);
  // The phone has the ip that the mobile logins in the activity log use. Only the hotel's browser
  // isn't trusted.
  devices.write(mailbox, [
    {
      deviceId: 'phone',
      deviceName: 'Mobile app',
      deviceCustomName: 'Clara’s phone',
      ip: '192.0.2.41',
      lastLoginTime: inDays(-0.3),
      trust: true,
    },
    {
      deviceId: 'hotel',
      deviceName: 'Web browser',
      ip: '198.51.100.23',
      lastLoginTime: inDays(-9),
      trust: false,
    },
  ]);
}

function addActivities(mailbox: Mailbox): void {
  // Shared by the mail and change entries, which all succeed and come from the office.
  const office = { ip: '192.0.2.10', isSuccess: true };
  // The logins are 0.2617 days apart, a little over six hours, so 110 of them reach back almost 29
  // days and shift through the times of day. Each third one is from the mobile app. Where index %
  // 17 is 5, as for 5, 22 and 39, the login fails, and its unfamiliar ip takes precedence over the
  // mobile one.
  const logins = Array.from(
    { length: 110 },
    (_, index): Activity => ({
      activity: 'USER_LOGIN',
      time: Date.now() - Math.round((index + 1) * 0.2617 * day),
      summary: index % 3 === 0 ? 'Mobile app' : 'Desktop app',
      ip: index % 17 === 5 ? '203.0.113.77' : index % 3 === 0 ? '192.0.2.41' : office.ip,
      isSuccess: index % 17 !== 5,
    }),
  );
  const folders = {
    MAIL_RECEIVED: SystemFolder.Inbox,
    MAIL_SENT: SystemFolder.Sent,
    MAIL_DELETED: SystemFolder.Deleted,
  } as const;
  // Takes up to 25 mails from each of the three folders and dates each entry by its mail. With no
  // mails in the mailbox, this part of the log stays empty.
  const mails = (['MAIL_RECEIVED', 'MAIL_SENT', 'MAIL_DELETED'] as const).flatMap((activity) =>
    mailbox.mails.list({ folderId: folders[activity] }, { offset: 0, length: 25 }).map((mail) => ({
      ...office,
      activity,
      time: mail.date,
      mail: describeMail(mail),
      folderName: mailbox.folders.nameOf(mail.folderId),
    })),
  );
  const changes: Activity[] = [
    {
      ...office,
      activity: 'RULE_CHANGED',
      time: Date.now() - 4.1 * day,
      summary: 'Save a mail rule',
    },
    {
      ...office,
      activity: 'SECURITY_CHANGED',
      time: Date.now() - 12 * day,
      summary: 'Create an assistant token',
    },
    {
      ...office,
      activity: 'DELEGATION_CHANGED',
      time: Date.now() - 16.8 * day,
      summary: 'Grant access to the mailbox',
    },
  ];
  // The three lists overlap in time, so they are sorted together, newest first, before they are
  // written.
  activityLog.write(
    mailbox,
    [...logins, ...mails, ...changes].sort((a, b) => b.time - a.time),
  );
}
