/*
 * Joins three sources: the stored accounts decide who is listed and in which order, running
 * instances supply name and picture, and marks tell what is wrong. A mark outranks a running
 * instance, so an account can run and still be listed as offline.
 */
import { type EitherResult, GlobalErrCode } from 'corvane-err-utils';
import { emailKey } from 'corvane-spec';
import type { AccountInfo } from '#common/bridge/accountManager.ts';
import { ACCOUNT_TYPE } from '../service/storage/index.ts';
import type { AuthContext } from './authContext.ts';

/** Lists the accounts that are signed in here, with how each is doing. */
export async function listAccountInfos({
  accounts,
  stores,
  marks,
  t,
}: Pick<AuthContext, 'accounts' | 'stores' | 'marks' | 't'>): Promise<EitherResult<AccountInfo[]>> {
  const idle = {
    status: 'reauth_required',
    code: 'ACCOUNT_REAUTH_REQUIRED',
    message: t('desktop.login.loginfailed'),
  } as const;
  /** Nothing is known yet to be wrong with its login. */
  const starting = {
    status: 'offline',
    code: GlobalErrCode.REQUEST_TIMEOUT,
    message: t('prompt.error.network.timeout'),
  } as const;
  const running = new Map(accounts.listAccountInfos().map((info) => [info.accountId, info]));
  const listed = await stores.accountRepository.findByType({ type: ACCOUNT_TYPE.CORVANE });
  return listed.applyOnOk((all) =>
    all
      .filter(({ retainedOnly }) => !retainedOnly)
      .map(({ email, name }, displayOrder): AccountInfo => {
        const instance = running.get(emailKey(email));
        // The order of the spreads matters: a running instance overrides the stored name and the
        // empty picture, but not displayOrder.
        const info = {
          accountId: email,
          email,
          displayName: name,
          avatarAddr: '',
          ...instance,
          displayOrder,
        };
        const mark = marks.find(email);
        if (!mark && instance) return { ...info, status: 'ready' };
        // The instance is only tested for being there, not awaited, so an account that is slow to
        // start does not hold up the list.
        const { status, code, message } = mark ?? (accounts.getInstance(email) ? starting : idle);
        return { ...info, status, reauthReasonCode: code, reauthReasonMessage: message };
      }),
  );
}
