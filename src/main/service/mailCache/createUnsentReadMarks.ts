import { MailUpdateReadStatusBatchLimit } from 'corvane-core-sdk/constants';
import { type EitherResult, GlobalErrCode, ok } from 'corvane-err-utils';
import { RpcMailOperation } from 'corvane-interface';
import { coalesce } from 'corvane-utils';
import { getLogger } from '../../monitor/logger.ts';
import type { UnsentReadMark } from '../storage/mailDb/index.ts';
import { mailReadError, mailSaveError } from './databaseErrors.ts';
import type { MailReaderDependencies } from './mailReader.ts';

const logger = getLogger('main.service.mailCache');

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
  async function send(marks: UnsentReadMark[], read: number): Promise<EitherResult<unknown>> {
    if (marks.length === 0 || lifecycleSignal.aborted) return ok();
    const ids = storage.attempt(
      () => marks.map(({ itemId }) => getCurrentId(itemId)),
      mailReadError,
    );
    if (ids.isErr()) return ids;
    const sent = await serviceClient.request('MailOperateMails', {
      op: read ? RpcMailOperation.MarkRead : RpcMailOperation.MarkUnread,
      mails: JSON.stringify(ids.value),
    });
    if (lifecycleSignal.aborted) return ok();
    if (sent.isErr()) {
      const { code, httpStatus } = sent.value;
      const isRefused = httpStatus === 200 && code !== GlobalErrCode.REQUEST_NOT_AUTH;
      if (!isRefused) return sent;
      // One mail that was deleted meanwhile makes the service refuse all of them.
      if (marks.length > 1) {
        for (const mark of marks) {
          const sentAlone = await send([mark], read);
          if (sentAlone.isErr()) return sentAlone;
        }
        return ok();
      }
      logger.warn(`the service refused a read mark. code: ${code}`);
    }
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
      const found = storage.attempt(() => repository.getUnsentReadMarks(1), mailReadError);
      return found.isOk() && found.value.length > 0;
    },

    /** Returns the folder of each mail whose read state this changed. */
    keepReadMark({ mailIds, sessionIds, isRead }: ReadMark): EitherResult<string[]> {
      const read = Number(isRead);
      return storage.attempt(
        () =>
          repository.transaction(() => {
            const members = sessionIds.flatMap((id) => repository.findBySessionId(id));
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
