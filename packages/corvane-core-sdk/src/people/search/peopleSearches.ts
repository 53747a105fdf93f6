import { type NumericBoolean, RecipientTypeConst, toNumericBoolean } from 'corvane-interface';
import type { PeopleProfile } from 'corvane-request-routes';
import { QueryReactiveModel } from '../../base/QueryReactiveModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { onContactsChange } from '../contacts/onContactsChange.ts';
import { createLookupCache } from '../lookupCache.ts';
import {
  isEffectiveContact,
  sortOutUserProfiles,
  uniqueProfileByEmail,
  uniqueSuggestion,
} from './userProfiles.ts';

const PeopleListSearchCount = 32;
const DefaultSearchMaxCount = 20;

interface RecipientMatches {
  entries?: readonly PeopleProfile[];
  suggestions?: readonly PeopleProfile[];
}

type Transformer = (matches: RecipientMatches) => RecipientMatches;
export type RecipientResolveReactiveModel = QueryReactiveModel<RecipientMatches>;

function getRecipientResolveDataRM(
  deps: SdkDeps,
  params: {
    keyword: string;
    accountOnly: NumericBoolean;
    needResolve: NumericBoolean;
    maxCount: number;
  },
  transform: Transformer,
): RecipientResolveReactiveModel {
  return new QueryReactiveModel<RecipientMatches>({
    empty: transform({}),
    async fetch() {
      const found = await deps.requestClient.request('RecipientSearchPeople', params);
      return found.applyOnOk(({ dataList, suggestions }) =>
        transform({ entries: dataList, suggestions }),
      );
    },
    startReactive:
      params.accountOnly === '1' ? undefined : (reload) => onContactsChange(deps, reload),
  });
}

function createKeywordSearch(
  deps: SdkDeps,
  options: { accountOnly: NumericBoolean; transform: Transformer; updateAgeOnGet?: boolean },
) {
  const { accountOnly, transform, updateAgeOnGet } = options;
  const params = { accountOnly, needResolve: '1', maxCount: PeopleListSearchCount } as const;
  const cache = createLookupCache<RecipientResolveReactiveModel>({ updateAgeOnGet });
  const search = (keyword: string) =>
    cache.lookUp(keyword, () => getRecipientResolveDataRM(deps, { keyword, ...params }, transform));
  return { search, resetCache: cache.resetCache };
}

const keepType =
  (wanted: RecipientTypeConst): Transformer =>
  (matches) => ({ ...matches, entries: matches.entries?.filter(({ type }) => type === wanted) });

export function createSearchDirectoryAccountListRMAPI(deps: SdkDeps) {
  const { search, resetCache } = createKeywordSearch(deps, {
    accountOnly: '1',
    transform: keepType(RecipientTypeConst.Account),
  });
  return { getSearchDirectoryAccountListRM: search, resetCache };
}

export function createSearchPersonalContactRMAPI(deps: SdkDeps) {
  const { search, resetCache } = createKeywordSearch(deps, {
    accountOnly: '0',
    transform: keepType(RecipientTypeConst.PersonalContact),
    updateAgeOnGet: false,
  });
  return { getSearchPersonalContactRm: search, resetCache };
}

export function createSearchContactListRMAPI(deps: SdkDeps) {
  const { search, resetCache } = createKeywordSearch(deps, {
    accountOnly: '0',
    transform: ({ entries = [], suggestions = [] }) => ({
      entries: uniqueSuggestion(suggestions, entries.filter(isEffectiveContact)),
    }),
  });
  return { getSearchContactListRM: search, resetCache };
}

const recipientTypes = {
  directory: RecipientTypeConst.Account,
  personalContact: RecipientTypeConst.PersonalContact,
  mailGroup: RecipientTypeConst.MailGroup,
};

export type SearchPeopleType = keyof typeof recipientTypes;

export interface SearchPeopleParams {
  keyword: string;
  searchPeopleTypeList: readonly SearchPeopleType[];
  maxCount?: number;
}

export class SearchPeopleReactiveModel extends QueryReactiveModel<{
  searchResult: Record<SearchPeopleType, PeopleProfile[]>;
}> {
  constructor({ requestClient }: SdkDeps, params: SearchPeopleParams) {
    const { keyword, searchPeopleTypeList, maxCount = DefaultSearchMaxCount } = params;
    const types: string[] = searchPeopleTypeList.map((type) => recipientTypes[type]);
    super({
      empty: { searchResult: sortOutUserProfiles([]) },
      async fetch() {
        const found = await requestClient.request('RecipientSearchPeople', {
          keyword,
          maxCount,
          accountOnly: toNumericBoolean(searchPeopleTypeList.every((it) => it === 'directory')),
          needResolve: '0',
        });
        return found.applyOnOk(({ dataList = [] }) => {
          const wanted = dataList.filter(({ type }) => types.includes(type));
          return { searchResult: sortOutUserProfiles(uniqueProfileByEmail(wanted)) };
        });
      },
    });
  }
}

export function createSearchPeopleRMAPI(deps: SdkDeps) {
  const { lookUp, resetCache } = createLookupCache<SearchPeopleReactiveModel>({ onFailed: 'keep' });
  function getSearchPeopleRM(given: SearchPeopleParams) {
    const params = { maxCount: DefaultSearchMaxCount, ...given };
    return lookUp(JSON.stringify(params), () => new SearchPeopleReactiveModel(deps, params));
  }
  return { getSearchPeopleRM, resetCache };
}
