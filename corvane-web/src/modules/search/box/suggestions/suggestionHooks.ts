import { useReactiveValue } from 'corvane-component';
import type { AttachListValue } from 'corvane-core-sdk';
import { MailItemNameShowMode, NumericBoolean } from 'corvane-interface';
import { useMemo } from 'react';
import { type CoreSDK, useCoreSDK, useDebouncedValue } from '#web/hooks/index.ts';

export const DEFAULT_SEARCH_SIZE = 5;
const debounceMs = 250;

const defaultAttachmentList: AttachListValue = { attachList: [], mailList: [], isLoading: false };

/** Empty until the user pauses, so that nothing found for an earlier keyword stays on screen. */
export function useSettledKeyword(keyword: string): string {
  return useDebouncedValue(keyword, debounceMs) === keyword ? keyword : '';
}

type Model<Value> = NonNullable<Parameters<typeof useReactiveValue<Value>>[0]>;

/** The value of the keyword's model; undefined for an empty keyword. `getModel` must be stable. */
export function useKeywordModel<Value>(
  keyword: string,
  getModel: (sdk: CoreSDK, keyword: string) => Model<Value> | undefined,
): Value | undefined {
  const sdk = useCoreSDK();
  const model = useMemo(
    () => (keyword ? getModel(sdk, keyword) : undefined),
    [sdk, keyword, getModel],
  );
  const { value } = useReactiveValue(model);
  return model && value;
}

const findSubjects = ({ mailSDK }: CoreSDK, keyword: string) =>
  mailSDK.getMailListRMV2(
    { keywordParams: { keyword, searchFieldList: ['Subject'] } },
    DEFAULT_SEARCH_SIZE,
    MailItemNameShowMode.FROM,
  );

export function useSearchMailList(keyword: string) {
  const value = useKeywordModel(keyword, findSubjects);
  return {
    suggestions: value?.pages.flat().slice(0, DEFAULT_SEARCH_SIZE) ?? [],
    loading: value?.isLoadingMore ?? false,
  };
}

const findAttachments = ({ mailSDK }: CoreSDK, keyword: string) =>
  mailSDK.queryMailAttachmentList({
    advancedSearch: true,
    effectiveFolderOnly: true,
    keywords: [keyword],
    pageSize: DEFAULT_SEARCH_SIZE,
  });

export function useSearchMailAttachmentList(keyword: string) {
  const value = useKeywordModel(keyword, findAttachments) ?? defaultAttachmentList;
  const { attachList = [], mailList, isLoading } = value;
  return { suggestions: attachList, relateMailSuggestions: mailList, loading: isLoading };
}

const findCorrespondents = ({ mailSDK }: CoreSDK, keyword: string) =>
  mailSDK.queryMailContactListByKeywordRM({ keyword, includeAliasData: NumericBoolean.True });

export function useSearchMailContactList(keyword: string) {
  const value = useKeywordModel(keyword, findCorrespondents);
  return { suggestions: value?.contactList ?? [], loading: value?.isLoading ?? false };
}
