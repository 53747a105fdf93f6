import { type EitherResult, ok } from 'corvane-err-utils';
import { toNumericBoolean } from 'corvane-interface';
import type { AccountListEntry } from 'corvane-request-routes';
import { PagedListReactiveModel } from '../../base/PagedListReactiveModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { AccountListMaxPageSize, AccountListPageSize } from '../constants.ts';

type Deps = Pick<SdkDeps, 'requestClient'>;

const parallelPages = 10;

interface AccountListParams {
  departmentId?: string;
  useOpenApi?: boolean;
  pageSize?: number;
}

async function getAccountPage({ requestClient }: Deps, params: AccountListParams, offset: number) {
  const { departmentId, useOpenApi = false, pageSize = AccountListPageSize } = params;
  if (!departmentId) return ok({ entries: [], total: 0 });
  const page = { departmentId, offset, length: pageSize, useOpenApi };
  const response = await requestClient.request('AccountGetAccountList', page);
  return response.applyOnOk(({ dataList = [], total = 0 }) => ({ entries: dataList, total }));
}

/** The direct members of one department. */
export class AccountListReactiveModel extends PagedListReactiveModel<AccountListEntry> {
  constructor(deps: Deps, params: AccountListParams) {
    super({
      // Without a department the list stays as it is before its first page.
      isIdle: !params.departmentId,
      fetchPage: ({ offset }) => getAccountPage(deps, params, offset),
    });
  }
}

export function getAccountListRM(deps: Deps, params: AccountListParams) {
  return new AccountListReactiveModel(deps, params);
}

/** All direct members of a department. */
export async function getAllAccountList(
  deps: Deps,
  params: Omit<AccountListParams, 'pageSize'>,
): Promise<EitherResult<AccountListEntry[]>> {
  const pageSize = AccountListMaxPageSize;
  const getPage = (index: number) =>
    getAccountPage(deps, { ...params, pageSize }, index * pageSize);
  const first = await getPage(0);
  if (first.isErr()) return first;
  const pageCount = Math.ceil(first.value.total / pageSize);
  const all = [...first.value.entries];
  for (let start = 1; start < pageCount; start += parallelPages) {
    const length = Math.min(parallelPages, pageCount - start);
    const pages = await Promise.all(Array.from({ length }, (_, index) => getPage(start + index)));
    for (const page of pages) {
      if (page.isErr()) return page;
      all.push(...page.value.entries);
    }
  }
  return ok(all);
}

export function getAccountAliases(
  { requestClient }: Deps,
  { from = [], to = [] }: { from?: readonly string[]; to?: readonly string[] },
) {
  const encode = (emails: readonly string[]) =>
    emails.length > 0 ? JSON.stringify(emails) : undefined;
  return requestClient.request('AccountGetAccountAliases', { from: encode(from), to: encode(to) });
}

export async function getAccountsByUids({ requestClient }: Deps, uids: readonly string[]) {
  const response = await requestClient.request('DirectoryGetAccountsByUids', { ids: [...uids] });
  return response.applyOnOk(({ users = [] }) => ({ users }));
}

/** `type` 0 lists a user's supervisor and peers, `type` 1 those who report to the user. */
export async function getTeamContacts(
  { requestClient }: Deps,
  { email, type }: { email: string; type: number },
) {
  const response = await requestClient.request('AccountGetAccountTeam', {
    email,
    includeSupervisor: toNumericBoolean(type === 0),
    nextLevel: toNumericBoolean(type === 1),
  });
  return response.applyOnOk(({ dataList = [] }) => dataList);
}
