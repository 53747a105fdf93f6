import type { MailSearchField } from 'corvane-core-sdk';
import { useApp, useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';
import { preloadSearch } from '#web/modules/mail/index.ts';
import { toResultQuery } from '../tab/searchTabState.ts';
import { useSearchHistory } from './useSearchHistory.ts';

export function useKeywordSearch() {
  const { openSearch } = useApp().mail;
  const sdk = useCoreSDK();
  const { enableMailListPagination: canBePaged = false } = useFeatureSet();
  const history = useSearchHistory();
  return {
    async searchMail(keyword: string, field?: MailSearchField): Promise<void> {
      const mailListQueryParams = {
        keywordParams: { keyword, ...(field && { searchFieldList: [field] }) },
      };
      if (keyword) {
        history?.add(keyword);
        void preloadSearch(sdk, toResultQuery(mailListQueryParams), { canBePaged });
        // The request leaves before the tab renders, which takes as long as the service needs.
        await scheduler.yield();
      }
      openSearch({ mailListQueryParams });
    },
    searchAttachments(keyword: string): void {
      openSearch({
        searchType: 'attachment',
        mailListQueryParams: { keywordParams: { keyword, searchFieldList: ['MailAttachment'] } },
      });
    },
  };
}
