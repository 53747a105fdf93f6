import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { AccountInstance, AccountInstancesController } from '../../accountInstance/index.ts';

export type MailExportSourceContext = Pick<
  AccountInstance,
  | 'accountId'
  | 'serverInfo'
  | 'accessTokenManager'
  | 'coreApiHttpClient'
  | 'requestClient'
  | 'getMailAttachmentContentStream'
>;

export type StartWithSource = (task: {
  email: string;
  abort(reason: unknown): void;
  start(context: MailExportSourceContext): { taskId: string; completion: Promise<void> };
}) => Promise<EitherResult<{ taskId: string }>>;

/** Starts a task on a running account, and aborts it when that account ends. */
export function createStartWithSource(
  accounts: Pick<AccountInstancesController, 'getInstance'>,
): StartWithSource {
  return async ({ email, abort, start }) => {
    const entry = accounts.getInstance(email);
    if (!entry) return notRegistered(`Export account instance is not registered: ${email}`);
    const instance = await entry;
    if (instance.isErr()) return instance;
    const { lifecycleSignal } = instance.value;
    if (accounts.getInstance(email) !== entry || lifecycleSignal.aborted) {
      return notRegistered(`Export account instance has been released: ${email}`);
    }
    const abortTask = () => abort(lifecycleSignal.reason);
    lifecycleSignal.addEventListener('abort', abortTask, { once: true });
    const { taskId, completion } = start(instance.value);
    void completion.finally(() => lifecycleSignal.removeEventListener('abort', abortTask));
    return ok({ taskId });
  };
}

function notRegistered(reason: string) {
  return err({ code: GlobalErrCode.DESKTOP_ACCOUNT_INSTANCE_NOT_REGISTERED, reason });
}
