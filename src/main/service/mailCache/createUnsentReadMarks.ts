import { MailUpdateReadStatusBatchLimit } from 'corvane-core-sdk/constants';
import { type BasicError, type EitherResult, GlobalErrCode, ok } from 'corvane-err-utils';
import { RpcMailOperation } from 'corvane-interface';
import { coalesce } from 'corvane-utils';
import { getLogger } from '../../monitor/logger.ts';
import type { UnsentReadMark, UnsentSessionMark } from '../storage/mailDb/index.ts';
import { mailReadError, mailSaveError } from './databaseErrors.ts';
import type { MailReaderDependencies } from './mailReader.ts';

const logger = getLogger('main.service.mailCache');

/** Whether the service has handled the request and wants none like it, so that a retry is useless. */
const isRefused = ({ code, httpStatus }: BasicError) =>
  httpStatus === 200 && code !== GlobalErrCode.REQUEST_NOT_AUTH;

export interface ReadMark {
  mailIds: readonly string[];
  sessionIds: readonly string[];
  isRead: boolean;
}

/**
 * Mail that the user read while the service was out of reach. The cache shows it as read at once,
 * and the service learns of it later, also after a restart.
 */
export function createUnsentReadMarks({
  storage,
  repository,
  movedMails,
  serviceClient,
  lifecycleSignal,
}: Pick<
  MailReaderDependencies,
  'storage' | 'repository' | 'movedMails' | 'serviceClient' | 'lifecycleSignal'
>) {
  const getCurrentId = (itemId: string) =>
    repository.findHead(itemId) ? itemId : (movedMails.findNewId(itemId) ?? itemId);

  /** Resolves to an error if the marks should be sent again later. */
  async function markAtService(mailIds: string[], read: number): Promise<EitherResult<unknown>> {
    for (let start = 0; start < mailIds.length; start += MailUpdateReadStatusBatchLimit) {
      const batch = mailIds.slice(start, start + MailUpdateReadStatusBatchLimit);
      const sent = await serviceClient.request('MailOperateMails', {
        op: read ? RpcMailOperation.MarkRead : RpcMailOperation.MarkUnread,
        mails: JSON.stringify(batch),
      });
      if (lifecycleSignal.aborted) return ok();
      if (sent.isOk()) continue;
      if (!isRefused(sent.value)) return sent;
      if (batch.length === 1) {
        logger.warn(`the service refused a read mark. code: ${sent.value.code}`);
        continue;
      }
      // One mail that was deleted meanwhile makes the service refuse all of them.
      for (const mailId of batch) {
        const sentAlone = await markAtService([mailId], read);
        if (sentAlone.isErr() || lifecycleSignal.aborted) return sentAlone;
      }
    }
    return ok();
  }

  /** The cached mails of the conversation have marks of their own, which are sent afterwards. */
  async function sendSessionMark(mark: UnsentSessionMark): Promise<EitherResult<unknown>> {
    const { sessionId, read, newestDate } = mark;
    const loaded = await serviceClient.request('MailLoadSession', { sessionId });
    if (lifecycleSignal.aborted) return ok();
    if (loaded.isErr() && !isRefused(loaded.value)) return loaded;
    const mails = (loaded.isOk() && loaded.value.session?.mailList) || [];
    const mailIds = mails
      .filter((mail) => mail.timestamp <= newestDate && mail.read !== Boolean(read))
      .map(({ mailId }) => mailId);
    const sent = await markAtService(mailIds, read);
    if (sent.isErr() || lifecycleSignal.aborted) return sent;
    return storage.attempt(
      () => repository.deleteUnsentSessionMark(mark),
      mailSaveError('sendUnsentReadMarks', sessionId),
    );
  }

  async function send(marks: UnsentReadMark[], read: number): Promise<EitherResult<unknown>> {
    if (marks.length === 0 || lifecycleSignal.aborted) return ok();
    const ids = storage.attempt(
      () => marks.map(({ itemId }) => getCurrentId(itemId)),
      mailReadError,
    );
    if (ids.isErr()) return ids;
    const sent = await markAtService(ids.value, read);
    if (sent.isErr() || lifecycleSignal.aborted) return sent;
    return storage.attempt(
      () =>
        repository.transaction(() => {
          for (const mark of marks) repository.deleteUnsentReadMark(mark);
        }),
      mailSaveError('sendUnsentReadMarks', marks[0]?.itemId ?? ''),
    );
  }

  return {
    hasUnsentReadMarks(): boolean {
      const found = storage.attempt(
        () => repository.findUnsentSessionMark() ?? repository.getUnsentReadMarks(1)[0],
        mailReadError,
      );
      return found.isOk() && found.value !== undefined;
    },

    /** Returns the folder of each mail whose read state this changed. */
    keepReadMark({ mailIds, sessionIds, isRead }: ReadMark): EitherResult<string[]> {
      const read = Number(isRead);
      return storage.attempt(
        () =>
          repository.transaction(() => {
            const members = sessionIds.flatMap((sessionId) => {
              const mails = repository.findBySessionId(sessionId);
              const newestDate = Math.max(0, ...mails.map(({ date }) => date));
              repository.saveUnsentSessionMark({ sessionId, read, newestDate });
              return mails;
            });
            const itemIds = new Set([
              ...mailIds.map(getCurrentId),
              ...members.map(({ itemId }) => itemId),
            ]);
            const folderIds: string[] = [];
            for (const itemId of itemIds) {
              repository.saveUnsentReadMark({ itemId, read });
              const stored = repository.findHead(itemId);
              if (!stored || stored.read === read) continue;
              repository.update(itemId, { read });
              folderIds.push(stored.folderId);
            }
            return folderIds;
          }),
        mailSaveError('keepReadMark', mailIds[0] ?? sessionIds[0] ?? ''),
      );
    },

    sendUnsentReadMarks: coalesce(async (): Promise<EitherResult<unknown>> => {
      while (!lifecycleSignal.aborted) {
        const session = storage.attempt(() => repository.findUnsentSessionMark(), mailReadError);
        if (session.isErr()) return session;
        if (session.value) {
          const sent = await sendSessionMark(session.value);
          if (sent.isErr()) return sent;
          continue;
        }
        const found = storage.attempt(
          () => repository.getUnsentReadMarks(MailUpdateReadStatusBatchLimit),
          mailReadError,
        );
        if (found.isErr() || found.value.length === 0) return found;
        for (const read of [0, 1]) {
          const sent = await send(
            found.value.filter((mark) => mark.read === read),
            read,
          );
          if (sent.isErr()) return sent;
        }
      }
      return ok();
    }),
  };
}
