import {
  type BasicError,
  type EitherResult,
  GlobalErrCode,
  isTemporary,
  ok,
} from 'corvane-err-utils';
import type { Person } from 'corvane-spec';
import type { SdkDeps } from '../../../base/sdkDeps.ts';
import type { BodyText } from '../body/defaultBody.ts';
import type { ComposePreparation, PrepareCompose } from '../composePreparation.ts';
import { prepareLocalDraft } from './localDraft.ts';

/** What was typed for a mail that hadn't loaded yet when the application ended. */
export interface FirstWords {
  text?: BodyText;
  recipients?: Person[];
}

export interface ContinuedBackup {
  /** The backup of what was typed before the mail had loaded. */
  localDraftId?: string;
}

/** Whether the mail may still load later. */
export const isOriginOutOfReach = (error: BasicError) =>
  isTemporary(error) ||
  Number(error.httpStatus) >= 500 ||
  error.code === GlobalErrCode.MAIL_DETAIL_NOT_CACHED;

/**
 * Has `prepare` put the first words from a local backup into the mail that they were typed for. If
 * that can't be had any more, they become a new mail.
 */
export function withFirstWords(
  localDraftId: string | undefined,
  prepare: (deps: SdkDeps, words?: FirstWords) => Promise<EitherResult<ComposePreparation>>,
): PrepareCompose {
  return async (deps) => {
    if (!localDraftId) return prepare(deps);
    const backup = await prepareLocalDraft(deps, localDraftId);
    if (backup.isErr()) return prepare(deps);
    const { isUnfinished, defaultValue } = backup.value;
    const { body, toRecipients: recipients } = defaultValue;
    const text = body?.content ? { content: body.content, html: true } : undefined;
    const prepared = await prepare(deps, { text, recipients });
    if (prepared.isErr() && isOriginOutOfReach(prepared.value)) return prepared;
    if (!text && !recipients?.length) {
      // It only led to the mail.
      await (await deps.getDraftStorage()).delete(localDraftId);
      return prepared;
    }
    if (prepared.isErr()) return backup;
    return ok({ ...prepared.value, localDraftId, isUnfinished });
  };
}
