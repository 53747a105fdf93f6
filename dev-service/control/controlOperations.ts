import { randomBytes, randomUUID } from 'node:crypto';
import { type RequestKey, requestKeys } from 'corvane-interface';
import { domainOf } from 'corvane-spec';
import { z } from 'zod';
import { answerPlan, planAnswer } from '../assistant/nextAnswer.ts';
import { countRunningAnswers } from '../assistant/streamAnswer.ts';
import { plainEvents, replaceEvents } from '../calendar/replaceEvents.ts';
import { fillDrive } from '../drive/fillDrive.ts';
import { accountPolicy, changeAccountPolicy } from '../mailbox/accountPolicy.ts';
import { SystemFolder } from '../mailbox/folders.ts';
import type { MailAttachment } from '../mailbox/Mail.ts';
import { changeUserNotices, userNotices } from '../mailbox/userNotices.ts';
import { changeMailKey } from '../mailKeys/mailKeys.ts';
import { fillContacts } from '../people/fillContacts.ts';
import { drawBars } from '../sample/drawPicture.ts';
import { generateMails } from '../sample/generateMails.ts';
import { recordLogin } from '../settings/security.ts';
import { startNewEra } from '../sync/SyncKey.ts';
import type { TelemetrySink } from '../telemetry/TelemetrySink.ts';
import { setTranslationFault, translationFault } from '../translation/translationFault.ts';
import { publishedRelease } from '../updates/Releases.ts';
import { distortions } from './distort.ts';
import { failure } from './Failure.ts';
import { account, mailboxOf, operation } from './operation.ts';
import { settingsOperations } from './settingsOperations.ts';

/** A request key, or the path of a request that has none, such as "/v1/items/sync". */
const request = z.union([
  z.enum(requestKeys as [RequestKey, ...RequestKey[]]),
  z.templateLiteral(['/', z.string()]),
]);

/** What tests can do to a running service, in its own process or over HTTP; each takes one record. */
export const controlOperations = {
  ...settingsOperations,

  /** Signs an email address in without the login page. */
  signIn: operation(
    account.extend({ clientId: z.string().default('test') }),
    (service, { email, clientId }) => {
      const mailbox = mailboxOf(service, email);
      recordLogin(mailbox, clientId);
      return service.tokens.issue(mailbox.account.email, clientId);
    },
  ),

  /** Ends an account's access tokens; a refresh returns new ones. */
  expireTokens: operation(account, ({ tokens }, { email }) => tokens.expireAccessTokens(email)),

  /** Ends all tokens of an account; it must sign in again. */
  revokeTokens: operation(account, ({ tokens }, { email }) => tokens.revokeAll(email)),

  /** Replaces the key with which an account reads protected mail, or takes it away. */
  changeMailKey: operation(
    account.extend({ state: z.enum(['valid', 'expired', 'missing']) }),
    (service, { email, state }) => changeMailKey(mailboxOf(service, email), state),
  ),

  /** Makes the next requests of a key fail, once or several times. */
  failNext: operation(
    z.object({ request, failure, times: z.number().int().min(1).default(1) }),
    ({ switches }, requested) =>
      switches.failNext(requested.request, new Array(requested.times).fill(requested.failure)),
  ),

  /** Makes the first request of every path fail, or the first ones, until `reset`. */
  failEach: operation(
    z.object({ failure, times: z.number().int().min(1).default(1) }),
    ({ switches }, requested) => switches.failEach(requested.failure, requested.times),
  ),

  /** The paths that `failEach` has made fail, and that have not been requested again. */
  listFailed: operation(z.object({}), ({ switches }) => switches.listFailed()),

  /** Makes an account's next streamed translation go wrong. */
  failNextTranslation: operation(
    account.extend({ fault: translationFault }),
    (service, { email, fault }) => setTranslationFault(mailboxOf(service, email), fault),
  ),

  /** Decides what the assistant answers an account next, how fast, and what goes wrong. */
  planAnswer: operation(account.extend(answerPlan.shape), (service, { email, ...plan }) =>
    planAnswer(mailboxOf(service, email), plan),
  ),

  /** How many requests to the assistant are open. */
  countRunningAnswers: operation(z.object({}), countRunningAnswers),

  /** Holds every response to a key back; 0 milliseconds end it. */
  delay: operation(
    z.object({ request, milliseconds: z.number().min(0) }),
    ({ switches }, requested) => switches.delay(requested.request, requested.milliseconds),
  ),

  /** Holds all requests of a key back until `release`, so that a test can act in the meantime. */
  hold: operation(z.object({ request }), ({ switches }, held) => switches.hold(held.request)),

  /** Lets held requests of a key go on, and later ones pass. */
  release: operation(z.object({ request }), ({ switches }, held) => switches.release(held.request)),

  /**
   * Delays each response by a random time, so that responses overtake each other, and loses some of
   * them after the service has acted, until `reset`.
   */
  disturb: operation(
    z.object({
      seed: z.number().int(),
      longestDelayMs: z.number().min(0),
      lossRate: z.number().min(0).max(1),
    }),
    ({ switches }, options) => switches.disturb(options),
  ),

  /** Writes all responses as other services might, until `reset`. */
  distort: operation(z.object({ how: z.enum(distortions) }), ({ switches }, { how }) =>
    switches.distort(how),
  ),

  /** Silences the open connections without closing them, as a client finds them after a sleep. */
  freezeConnections: operation(z.object({}), ({ switches }) => switches.freezeConnections()),

  /** How often each request key and path was requested. */
  countRequests: operation(z.object({}), ({ switches }) => switches.countRequests()),

  /** Ends failures, delays, holds and disturbances, and counts requests from 0. */
  reset: operation(z.object({}), ({ switches }) => switches.reset()),

  /** Lets a mail arrive from outside and returns its id, which is empty if a setting discarded it. */
  receiveMail: operation(
    account.extend({
      from: z.object({ name: z.string().default(''), email: z.string() }),
      /** The account itself by default. */
      to: z.array(z.object({ name: z.string(), email: z.string() })).optional(),
      replyTo: z.array(z.object({ name: z.string(), email: z.string() })).optional(),
      subject: z.string(),
      body: z.string().default(''),
      folderId: z.string().default(SystemFolder.Inbox),
      date: z.number().default(() => Date.now()),
      sessionId: z.string().optional(),
      asksForReceipt: z.boolean().default(false),
      confidentiality: z
        .object({ confidentialMode: z.boolean(), operationForbidden: z.boolean() })
        .optional(),
      fileNames: z.array(z.string()).default([]),
      /** Names of PNG pictures that the body shows as "cid:" and the name. */
      pictureNames: z.array(z.string()).default([]),
      /** An attachment of any size, which is generated while it is downloaded. */
      largeFile: z.object({ name: z.string(), size: z.number().int().min(1) }).optional(),
    }),
    (service, { email, fileNames, pictureNames, largeFile, ...mail }) => {
      const { account, files, mails } = mailboxOf(service, email);
      const to = mail.to ?? [{ name: account.displayName, email: account.email }];
      const messageId = `<${randomUUID()}@${domainOf(mail.from.email)}>`;
      const attachments: MailAttachment[] = fileNames.map((name, index) => {
        const content = name.endsWith('.png') ? drawBars([0.4, 0.9, 0.6]) : Buffer.from(name);
        return { name, id: `${index + 1}`, size: content.length, fileId: files.add(content) };
      });
      for (const [index, name] of pictureNames.entries()) {
        const content = drawBars([0.3, 0.6, 1 / (index + 1)]);
        const picture = { name, contentId: name, size: content.length, fileId: files.add(content) };
        attachments.push({ ...picture, id: `${attachments.length + 1}` });
      }
      if (largeFile) {
        const fileId = files.add(randomBytes(1_000_003));
        attachments.push({
          ...largeFile,
          id: `${attachments.length + 1}`,
          fileId,
          isGenerated: true,
        });
      }
      const rest = { to, messageId, attachments, cc: [], bcc: [], isHtml: true };
      const arriving = { ...mail, ...rest };
      if (mail.folderId !== SystemFolder.Inbox) return mails.add(arriving).mailId;
      return service.postOffice.receive(mailboxOf(service, email), arriving)?.mailId ?? '';
    },
  ),

  /** Fills a mailbox with generated mail of the past, without notifying its clients; all in one folder if given. */
  fillMailbox: operation(
    account.extend({ mails: z.number().int().min(1), folderId: z.string().optional() }),
    (service, { email, mails, folderId }) => {
      const mailbox = mailboxOf(service, email);
      mailbox.mails.fill(generateMails(mailbox, mails, folderId));
    },
  ),

  /** Adds the folders "Group 1", "Group 2"…, each with subfolders "Folder 1.1", "Folder 1.2"… */
  fillFolders: operation(
    account.extend({ groups: z.number().int().min(1), foldersPerGroup: z.number().int().min(0) }),
    (service, { email, groups, foldersPerGroup }) => {
      const { folders } = mailboxOf(service, email);
      for (let group = 1; group <= groups; group++) {
        const { id } = folders.create(`Group ${group}`, '');
        for (let child = 1; child <= foldersPerGroup; child++) {
          folders.create(`Folder ${group}.${child}`, id);
        }
      }
    },
  ),

  /** Adds a folder with "Log 00001.txt", "Log 00002.txt"… to an account's drive; returns its id. */
  fillDrive: operation(
    account.extend({ folderName: z.string(), files: z.number().int().min(1) }),
    (service, { email, folderName, files }) =>
      fillDrive(mailboxOf(service, email), folderName, files),
  ),

  /** Adds a folder with many contacts, and returns its id. */
  fillContacts: operation(
    account.extend({ folderName: z.string(), contacts: z.number().int().min(1) }),
    (service, { email, folderName, contacts }) =>
      fillContacts(mailboxOf(service, email), folderName, contacts),
  ),

  /** Tells an account's pages of an event, such as "MigrationTaskListChanged". */
  pushEvent: operation(account.extend({ event: z.string() }), ({ notices }, { email, event }) =>
    notices.announce(email, { kind: 'event', name: event }),
  ),

  /** Sets an account's features, rollout switches and access rules; clients read them at start. */
  setPolicy: operation(account.extend(accountPolicy.shape), (service, { email, ...policy }) =>
    changeAccountPolicy(mailboxOf(service, email), policy),
  ),

  /** Sets an account's banners, quarantine, ban and new-feature announcement. */
  setNotices: operation(account.extend(userNotices.shape), (service, { email, ...changes }) =>
    changeUserNotices(mailboxOf(service, email), changes),
  ),

  /** Adds a department with `size` generated members below the root, and returns its id. */
  addDepartment: operation(
    z.object({ name: z.string(), size: z.number().int().min(0) }),
    ({ directory }, { name, size }) => directory.addDepartment(name, size),
  ),

  /** Replaces all events of an account's own calendars with these appointments. */
  setEvents: operation(account.extend({ events: plainEvents }), (service, { email, events }) =>
    replaceEvents(service, mailboxOf(service, email).account.email, events),
  ),

  /** Cuts an account's push connections. */
  dropPush: operation(account, ({ notices }, { email }) =>
    notices.announce(email, { kind: 'disconnect' }),
  ),

  /** Makes an account's clients read all lists again at their next synchronisation. */
  forceFullSync: operation(account, (service, { email }) => startNewEra(mailboxOf(service, email))),

  /** What clients have reported about usage and errors. */
  readTelemetry: operation(
    z.object({}),
    ({ telemetrySink: { events, traces } }): Pick<TelemetrySink, 'events' | 'traces'> => ({
      events,
      traces,
    }),
  ),

  /** Makes the update feed offer a version of the client. */
  publishUpdate: operation(publishedRelease, ({ releases }, release) => releases.publish(release)),
};

/** The operations as a test calls them in the service's own process. */
export type DevServiceControl = {
  [Name in keyof typeof controlOperations]: (
    requested: z.input<(typeof controlOperations)[Name]['schema']>,
  ) => ReturnType<(typeof controlOperations)[Name]['run']>;
};
