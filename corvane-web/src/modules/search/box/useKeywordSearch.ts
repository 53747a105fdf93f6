import type { MailSearchField } from 'corvane-core-sdk';
import { useApp } from '#web/hooks/index.ts';
import { useSearchHistory } from './useSearchHistory.ts';

export function useKeywordSearch() {
  const { openSearch } = useApp().mail;
  const history = useSearchHistory();
  return {
    searchMail(keyword: string, field?: MailSearchField): void {
      const keywordParams = { keyword, searchFieldList: field && [field] };
      openSearch({ mailListQueryParams: { keywordParams } });
      if (keyword) history?.add(keyword);
    },
    searchAttachments(keyword: string): void {
      openSearch({
        searchType: 'attachment',
        mailListQueryParams: { keywordParams: { keyword, searchFieldList: ['MailAttachment'] } },
      });
    },
  };
}
