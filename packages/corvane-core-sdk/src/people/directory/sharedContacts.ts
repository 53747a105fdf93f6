import type { EitherResult } from 'corvane-err-utils';
import type { SharedContact, SharedContactPage } from 'corvane-request-routes';
import { PagedListReactiveModel } from '../../base/PagedListReactiveModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { collectPages } from '../collectPages.ts';
import { loadAllEntries } from '../entriesWhenLoaded.ts';
import { settledValue } from '../lookupCache.ts';

type Deps = Pick<SdkDeps, 'requestClient'>;

const DefaultPageSize = 100;
const MaxPage = 100;
const SearchSharedContactListPageSize = 20;
const SearchSharedContactListSelectOptions = 'companyName,department,jobTitle';
const GetSharedContactFolderSelectFileds = 'childFolderCount,contactCount';
const SharedContactInfoSelectFileds =
  'workPhone,phone,homeAddress,companyName,jobTitle,workAddress,nickname,manager,info,department';

const toListPage = (response: EitherResult<SharedContactPage>) =>
  response.applyOnOk(({ contacts = [], total = 0 }) => ({ entries: contacts, total }));

export function getRootSharedFolder({ requestClient }: Deps) {
  return requestClient.request('DirectoryGetRootSharedFolder', {
    $select: GetSharedContactFolderSelectFileds,
  });
}

export function getSubSharedFolderList({ requestClient }: Deps, id: string) {
  const params = { id, limit: DefaultPageSize, $select: GetSharedContactFolderSelectFileds };
  return collectPages(async (offset) => {
    const key = 'DirectoryGetSubSharedFoldersList';
    const page = await requestClient.request(key, { ...params, offset });
    return page.applyOnOk(({ folders = [], total = 0 }) => ({ entries: folders, total }));
  }, MaxPage);
}

/** The folders from the root down to one folder. */
export async function getSharedContactFoldersChain({ requestClient }: Deps, id: string) {
  const response = await requestClient.request('DirectoryGetSharedFoldersChain', { id });
  return response.applyOnOk(({ folders = [] }) => folders);
}

export function getSharedContactInfo({ requestClient }: Deps, id: string) {
  const params = { id, $select: SharedContactInfoSelectFileds };
  return requestClient.request('DirectoryGetSharedContact', params);
}

export function getSharedContactListRM({ requestClient }: Deps, id: string) {
  const params = { id, limit: DefaultPageSize, $select: SearchSharedContactListSelectOptions };
  return new PagedListReactiveModel<SharedContact>({
    fetchPage: ({ offset }) =>
      requestClient
        .request('DirectoryGetSharedContactsList', { ...params, offset })
        .then(toListPage),
  });
}

export function getAllSharedContacts(deps: Deps, folderId: string) {
  return loadAllEntries(getSharedContactListRM(deps, folderId));
}

export class SearchSharedContactListReactiveModel extends PagedListReactiveModel<SharedContact> {
  constructor(requestClient: SdkDeps['requestClient'], keyword: string) {
    const params = {
      keyword,
      limit: SearchSharedContactListPageSize,
      $select: SearchSharedContactListSelectOptions,
    };
    super({
      initialHasMore: false,
      fetchPage: ({ offset }) =>
        requestClient
          .request('DirectorySearchSharedContactsList', { ...params, offset })
          .then(toListPage),
    });
  }
}

export function searchSharedContactListRM({ requestClient }: Deps, keyword: string) {
  return new SearchSharedContactListReactiveModel(requestClient, keyword);
}

/** Resolves to the first page; a failure is in its `error`. */
export function getSearchSharedContactList(deps: Deps, keyword: string) {
  return settledValue(searchSharedContactListRM(deps, keyword));
}
