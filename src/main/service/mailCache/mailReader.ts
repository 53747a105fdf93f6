/*
 * Answers requests for mails, conversations and attachments from the database first and turns to
 * the service for what is missing. A cached mail without a body goes through a shared request, and
 * the fetched body is saved on the way back. Saving reads the stored row again, because
 * synchronisation can change it in the meantime. A failed database read counts as a miss when a
 * mail or conversation is loaded, so the service is still asked.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { createBatches } from 'corvane-httpclient';
import type { CoreApiAttachment, CoreApiMail } from 'corvane-incremental-sync';
import { getLogger } from '../../monitor/logger.ts';
import { getStableId } from '../mailConversion/mailFields.ts';
import {
  coreApiMailToStorageMail,
  parseRecordColumn,
  storageMailToCoreApiMail,
} from '../storage/mailDb/index.ts';
import { mailReadError, mailSaveError } from './databaseErrors.ts';
import type { FolderSyncDependencies } from './FolderSyncStorage.ts';
import {
  compensationMailBodyFromServer,
  compensationMailDetailFromServer,
  type MailDetailClients,
} from './fetchMailDetail.ts';
import { readSession } from './mailWindows.ts';
import { hasProtectedBody } from './protectedMail.ts';

const logger = getLogger('main.service.mailCache');

const parallelBodyRequests = 8;

export interface CoreApiSession {
  sessionId: string;
  /** Newest first. */
  mails: CoreApiMail[];
}

export interface MailReaderDependencies
  extends MailDetailClients,
    Pick<
      FolderSyncDependencies,
      'storage' | 'repository' | 'movedMails' | 'lifecycleSignal' | 'onMailWritten'
    > {}

type Found<T> = Promise<EitherResult<T | undefined>>;

/**
 * An empty string counts as a body, so a mail that was fetched and has none is not requested
 * again.
 */
const hasBody = (mail: CoreApiMail) => (mail.bodyHTML ?? mail.bodyPlain) !== undefined;

export type MailReader = ReturnType<typeof createMailReader>;

/** Reads single mails and conversations, and fetches what the cache lacks. */
export function createMailReader(dependencies: MailReaderDependencies) {
  const { storage, repository, movedMails, lifecycleSignal } = dependencies;
  const { serviceClient, onMailWritten } = dependencies;
  // The running body request of each mail by item id. Calls for the same mail share it, and the
  // entry goes away once the request settles.
  const bodiesInFlight = new Map<string, Found<CoreApiMail>>();

  function findLocalOneByItemId(itemId: string, { includeBody = true } = {}) {
    const find = (id: string) =>
      includeBody ? repository.findWithBody(id) : repository.findHead(id);
    return storage.attempt(() => {
      // A moved mail may be stored under a new id, so the old id is followed before the mail
      // counts as not cached.
      const row = find(itemId) ?? find(movedMails.findNewId(itemId) ?? '');
      return row && storageMailToCoreApiMail(row);
    }, mailReadError);
  }

  function saveBody(mail: CoreApiMail): void {
    const row = repository.findHead(mail.itemId);
    const stored = row && storageMailToCoreApiMail(row);
    // The synchronisation may have changed the mail since its body was fetched.
    if (!stored || hasProtectedBody(stored)) return;
    // Stored headers remain unless the fetched mail has the same one. Stored {a: 1, b: 2} and
    // fetched {b: 3} give {a: 1, b: 3}.
    const extendHeaders = { ...stored.extendHeaders, ...mail.extendHeaders };
    const fetched = coreApiMailToStorageMail({ ...mail, extendHeaders });
    const { bodyHTML, resourceList } = fetched;
    // An empty string marks a mail without any body as fetched.
    const bodyPlain = fetched.bodyPlain ?? (bodyHTML === null ? '' : null);
    // Writes just the columns that come with a body, so that newer changes to the rest of the row
    // survive.
    const changes = { bodyHTML, bodyPlain, resourceList, extendHeaders: fetched.extendHeaders };
    repository.update(mail.itemId, changes);
  }

  function saveBodies(mails: CoreApiMail[]): EitherResult<undefined> {
    // Tests the mail as it was fetched. The stored row is tested again in saveBody, because either
    // of them may carry the protecting headers.
    const unprotected = mails.filter((mail) => !hasProtectedBody(mail));
    if (unprotected.length === 0) return ok();
    const saved = storage.attempt(
      () =>
        repository.transaction(() => {
          for (const mail of unprotected) saveBody(mail);
          return undefined;
        }),
      mailSaveError('saveBodies', unprotected.map(({ itemId }) => itemId).join()),
    );
    // Announced only after a successful write. A batch of nothing but protected mails returns
    // earlier, without an announcement.
    if (saved.isOk()) onMailWritten();
    return saved;
  }

  async function fetchBody(mail: CoreApiMail): Found<CoreApiMail> {
    const fetched = await compensationMailBodyFromServer(dependencies, mail, lifecycleSignal);
    // Once the lifecycle has ended, the mail is still returned but no longer written to the
    // database.
    if (fetched.isErr() || !fetched.value || lifecycleSignal.aborted) return fetched;
    const saved = saveBodies([fetched.value]);
    // The mail can be read even when there is no room to keep it.
    if (saved.isErr()) logger.warn('caching a mail body failed', saved.value);
    return fetched;
  }

  async function withBody(mail: CoreApiMail): Found<CoreApiMail> {
    if (hasBody(mail)) return ok(mail);
    const { itemId } = mail;
    const fetching =
      bodiesInFlight.get(itemId) ?? fetchBody(mail).finally(() => bodiesInFlight.delete(itemId));
    // The request settles asynchronously, so its cleanup cannot run before this line and leave a
    // finished request in the map.
    bodiesInFlight.set(itemId, fetching);
    return (await fetching).applyOnOk((fetched) => {
      if (!fetched) return undefined;
      // Everything else may have changed since another call started the request.
      const { extendHeaders, bodyHTML, bodyPlain, resourceList } = fetched;
      return { ...mail, extendHeaders, bodyHTML, bodyPlain, resourceList };
    });
  }

  /** One mail with its body, from the cache if possible. */
  async function findOneByItemId(itemId: string): Found<CoreApiMail> {
    const local = findLocalOneByItemId(itemId);
    if (local.isOk() && local.value) return withBody(local.value);
    // Fetches the complete mail and returns it without storing it, since rows are not created
    // here.
    return compensationMailDetailFromServer(dependencies, itemId);
  }

  async function loadSessionFromServer(sessionId: string): Found<CoreApiSession> {
    const loaded = await serviceClient.request('MailLoadSession', { sessionId });
    if (loaded.isErr()) return loaded;
    const members = loaded.value.session?.mailList ?? [];
    // The service only names the members. Each one is then read like a single mail, so cached
    // bodies spare a request.
    return collectSession(sessionId, members, ({ mailId }) => findOneByItemId(mailId));
  }

  /** One conversation. Its mails come without the bodies that are not cached. */
  async function findOneBySessionId(sessionId: string): Found<CoreApiSession> {
    const local = storage.attempt(() => readSession(repository, sessionId, true), mailReadError);
    if (local.isErr() || local.value.mails.length === 0) return loadSessionFromServer(sessionId);
    // Pages load each mail that they expand, and begin with the newest.
    for (const mail of local.value.mails.slice(0, parallelBodyRequests)) void withBody(mail);
    return local;
  }

  async function findMailWithAttachment(reference: {
    mailId: string;
    attachmentId: string;
  }): Promise<EitherResult<{ mail: CoreApiMail; attachment: CoreApiAttachment }>> {
    const findIn = (mail: CoreApiMail) =>
      [...(mail.attachList ?? []), ...(mail.resourceList ?? [])].find(
        ({ id }) => id === reference.attachmentId,
      );
    // The cached row usually lists the attachment, which spares fetching the body.
    const local = findLocalOneByItemId(reference.mailId, { includeBody: false });
    const isListed = local.isOk() && local.value && findIn(local.value);
    // A cached row that lacks the attachment settles nothing, because inline resources can arrive
    // together with the body. The full mail is loaded before giving up.
    const found = isListed ? local : await findOneByItemId(reference.mailId);
    if (found.isErr()) return found;
    const mail = found.value;
    if (!mail) {
      const code = GlobalErrCode.DESKTOP_DOWNLOAD_COREAPI_MAIL_NOT_FOUND;
      return err({ code, reason: 'mail not found' });
    }
    const attachment = findIn(mail);
    if (attachment) return ok({ mail, attachment });
    const code = GlobalErrCode.DESKTOP_DOWNLOAD_COREAPI_MAIL_ATTACHMENT_NOT_FOUND;
    return err({ code, reason: 'attachment not found' });
  }

  function setMailReceiptProcessed(itemId: string): EitherResult<undefined> {
    return storage.attempt(
      () => {
        // Reads the row without its body, which stays as it is. An unknown mail or an empty column
        // yields no receipt list, and then nothing is written.
        const stored = parseRecordColumn(repository.findHead(itemId)?.extData ?? null);
        const { receipt_list, ...extData } = stored ?? {};
        if (receipt_list) repository.update(itemId, { extData: JSON.stringify(extData) });
        return undefined;
      },
      mailSaveError('setMailReceiptProcessed', itemId),
    );
  }

  return {
    findLocalOneByItemId,
    findOneByItemId,
    findOneBySessionId,
    findMailWithAttachment,
    setMailReceiptProcessed,
    saveBodies,
    /** Whether a mail is cached a second time, which a move between folders brings about. */
    isCachedUnderAnotherId(mail: CoreApiMail): boolean {
      const stableId = getStableId(mail);
      // Looks only at mails of the same conversation and compares the stable id, as the item id
      // differs between the two copies.
      const isCached = storage.attempt(
        () =>
          repository
            .findIdentities(mail.sessionId)
            .some(
              ({ itemId, extData }) =>
                itemId !== mail.itemId &&
                getStableId({ itemId, extData: parseRecordColumn(extData) }) === stableId,
            ),
        mailReadError,
      );
      // A failed read counts as not cached twice.
      return isCached.isOk() && isCached.value;
    },
    /** The cached mails of a conversation, without bodies. */
    findLocalBySessionId: (sessionId: string) =>
      storage.attempt(() => readSession(repository, sessionId).mails, mailReadError),
  };
}

/**
 * Loads the members in batches, with requests in parallel inside a batch and one batch after the
 * other: 20 members make 8, 8 and 4. The order of the members is kept. The first error in that
 * order ends the whole load.
 */
async function collectSession<Member>(
  sessionId: string,
  members: Member[],
  load: (member: Member) => Found<CoreApiMail>,
): Found<CoreApiSession> {
  const mails: CoreApiMail[] = [];
  for (const batch of createBatches(members, parallelBodyRequests)) {
    for (const loaded of await Promise.all(batch.map(load))) {
      if (loaded.isErr()) return loaded;
      if (loaded.value) mails.push(loaded.value);
    }
  }
  // Mails that no longer exist are skipped, and a conversation with none left counts as not found.
  return ok(mails.length > 0 ? { sessionId, mails } : undefined);
}
