import { type EitherResult, err, ok } from 'corvane-err-utils';
import { emailKey } from 'corvane-spec';
import { getLogger } from '../../monitor/logger.ts';
import { requestErrorToString } from '../../monitor/requestErrorToString.ts';
import type { AccountListStorage, RetainedAccount, SaveAccountOptions } from '../storage/index.ts';
import {
  type AccountInstance,
  type AccountInstanceParameters,
  type LoginExpiredError,
  loginCancelledError,
} from './accountInstance.ts';
import { createAccountOperations } from './accountOperations.ts';
import { describeAccount, type ReadyAccount } from './accountProfile.ts';

const logger = getLogger('main.service.accountInstance');

/** A running account together with those that its login has left as only remembered. */
export interface AccountRegistration {
  instance: AccountInstance;
  retainedAccounts: RetainedAccount[];
}

/**
 * The registry of running accounts. It alone creates and disposes them, and keeps the account list
 * in step. Operations on one account run one after another, however its address is spelt.
 */
export interface AccountInstancesController {
  /** Returns the account's instance; starts the account when it does not run. */
  ensureInstance(
    parameters: AccountInstanceParameters,
    saveOptions?: SaveAccountOptions,
  ): Promise<EitherResult<AccountRegistration>>;
  /**
   * The outcome of the account's start, which may be pending; nothing for an account that does not
   * run. It is the same object until the account is released.
   */
  getInstance(address: string): Promise<EitherResult<AccountInstance>> | undefined;
  listAccountInfos(): ReadyAccount[];
  /** Removes an account from the list and ends it. */
  release(address: string): Promise<EitherResult<undefined>>;
  /** Ends an account that stays in the list. */
  disposeInstance(address: string, reason?: LoginExpiredError): Promise<void>;
  /** Ends accounts and deletes their local mail with the given operation. */
  clearLocalData(
    emails: readonly string[],
    removeMailData: (email: string) => Promise<EitherResult<void>>,
  ): Promise<{ email: string; result: EitherResult<void> }[]>;
}

export function createAccountInstancesController({
  accountList,
  createInstance,
}: {
  accountList: AccountListStorage;
  createInstance: (
    parameters: AccountInstanceParameters,
    relativeDataPath: string,
  ) => Promise<EitherResult<AccountInstance>>;
}): AccountInstancesController {
  const runAccountOperation = createAccountOperations();
  const instances = new Map<string, Promise<EitherResult<AccountInstance>>>();
  const readyInstances = new Map<string, AccountInstance>();

  async function register(
    parameters: AccountInstanceParameters,
    saveOptions: SaveAccountOptions,
  ): Promise<EitherResult<AccountRegistration>> {
    const { email } = parameters;
    const dataPath = await accountList.resolveDataPath({ email });
    if (dataPath.isErr()) return dataPath;
    const { relativeDataPath, newlyAllocated } = dataPath.value;

    const created = await createInstance(parameters, relativeDataPath);
    if (created.isErr()) {
      if (newlyAllocated) await discard(email, relativeDataPath);
      return created;
    }
    const instance = created.value;
    const saved = isCancelled(parameters)
      ? err(loginCancelledError)
      : await accountList.save({
          ...saveOptions,
          email,
          name: describeAccount(instance).displayName,
          relativeDataPath,
          isNewLogin: parameters.mode === 'newLogin',
        });
    if (saved.isErr()) {
      await instance.dispose();
      if (newlyAllocated) await discard(email, relativeDataPath);
      return saved;
    }
    return ok({ instance, retainedAccounts: saved.value });
  }

  async function discard(email: string, relativeDataPath: string): Promise<void> {
    const discarded = await accountList.discardDataPath(relativeDataPath);
    if (discarded.isOk()) return;
    const error = requestErrorToString(discarded.value);
    logger.error(
      `Failed to remove newly allocated account directory. email: ${email}, relativeDataPath: ${relativeDataPath}, error: ${error}`,
    );
  }

  async function recordLogin({ mode, email }: AccountInstanceParameters): Promise<void> {
    if (mode !== 'newLogin') return;
    const recorded = await accountList.recordSuccessfulLogin(email);
    if (recorded.isErr()) {
      logger.error(`record successful login failed: ${requestErrorToString(recorded.value)}`);
    }
  }

  /** Takes an account out of the registry, so that no new lookup finds it, and then ends it. */
  async function end(key: string, reason?: LoginExpiredError): Promise<void> {
    const entry = instances.get(key);
    instances.delete(key);
    readyInstances.delete(key);
    const outcome = await entry;
    if (outcome?.isOk()) await outcome.value.dispose(reason);
  }

  return {
    ensureInstance: (parameters, saveOptions = {}) =>
      runAccountOperation(parameters.email, async () => {
        if (isCancelled(parameters)) return err(loginCancelledError);
        const key = emailKey(parameters.email);
        const running = readyInstances.get(key);
        if (running) {
          if (parameters.mode === 'newLogin') {
            const kept = await running.keepLogin(parameters.login);
            if (kept.isErr()) return kept;
          }
          await recordLogin(parameters);
          return ok({ instance: running, retainedAccounts: [] });
        }

        const registration = register(parameters, saveOptions);
        const entry = registration.then((outcome) =>
          outcome.applyOnOk(({ instance }) => {
            // Whoever has waited for the account finds it in the list too.
            readyInstances.set(key, instance);
            return instance;
          }),
        );
        instances.set(key, entry);
        try {
          const [outcome] = await Promise.all([registration, entry]);
          if (outcome.isOk()) await recordLogin(parameters);
          return outcome;
        } finally {
          if (!readyInstances.has(key)) instances.delete(key);
        }
      }),

    getInstance: (address) => instances.get(emailKey(address)),

    listAccountInfos: () => [...readyInstances.values()].map(describeAccount),

    release: (address) =>
      runAccountOperation(address, async () => {
        const removed = await accountList.remove(address);
        if (removed.isOk()) await end(emailKey(address));
        return removed;
      }),

    disposeInstance: (address, reason) =>
      runAccountOperation(address, () => end(emailKey(address), reason)),

    clearLocalData: (emails, removeMailData) =>
      Promise.all(
        emails.map((email) =>
          runAccountOperation(email, async () => {
            const running = readyInstances.get(emailKey(email));
            if (running) await clearOfflineAttachmentCache(running);
            await end(emailKey(email));
            return { email, result: await removeMailData(email) };
          }),
        ),
      ),
  };
}

async function clearOfflineAttachmentCache({ accountId, offlineCache }: AccountInstance) {
  const cleared = await offlineCache.clearAttachments();
  if (cleared.isErr()) {
    logger.error(
      `clear offline attachment cache failed: ${accountId}. code: ${cleared.value.code}`,
    );
    return;
  }
  for (const { code, reason } of cleared.value.cleanupFailures) {
    logger.error(
      `remove offline attachment content failed: ${accountId}. code: ${code}, reason: ${reason}`,
    );
  }
}

function isCancelled(parameters: AccountInstanceParameters): boolean {
  return parameters.mode === 'newLogin' && parameters.signal?.aborted === true;
}
