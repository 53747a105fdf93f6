import type { MailSearchField } from 'corvane-core-sdk';
import type { TFunction } from 'i18next';
import { useUserAgent, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  createSearchKeywordFieldsStorage,
  type SearchKeywordFields,
} from '#web/service/search/index.ts';
import type { SearchType } from '../tab/searchTabState.ts';

const KEYWORD_FIELDS_CONFIG = {
  mail: [
    { value: 'Subject', flag: 'subject', labelKey: 'search.label.subject' },
    { value: 'MailBody', flag: 'body', labelKey: 'search.label.body' },
    { value: 'MailAttachment', flag: 'attachment', labelKey: 'search.label.attachment' },
  ],
  attachment: [
    { value: 'MailAttachment', flag: 'attachment', labelKey: 'search.attachment.file.name' },
    { value: 'Subject', flag: 'subject', labelKey: 'search.attachment.source.email' },
  ],
} as const;

const storage = createSearchKeywordFieldsStorage({ appId: 'webmail' });

export const getKeywordFieldOptions = (searchType: SearchType, t: TFunction) =>
  KEYWORD_FIELDS_CONFIG[searchType].map(({ value, labelKey }) => ({ label: t(labelKey), value }));

/** A stored choice that has none of the search type's fields counts as no choice. */
export function getDefaultKeywordFields(
  searchType: SearchType,
  { value: stored }: { value?: SearchKeywordFields },
): MailSearchField[] {
  const all = KEYWORD_FIELDS_CONFIG[searchType];
  const chosen = all.filter(({ flag }) => stored?.[flag]);
  return (chosen.length > 0 ? chosen : all).map(({ value }) => value);
}

/** A mail search that names no fields covers all of them, whatever the user's default is. */
export function getSearchedFields(
  searchType: SearchType,
  {
    keyword,
    searchFieldList = [],
  }: { keyword?: string; searchFieldList?: readonly MailSearchField[] },
): readonly MailSearchField[] | undefined {
  if (searchFieldList.length > 0) return searchFieldList;
  return keyword && searchType === 'mail' ? getDefaultKeywordFields('mail', {}) : undefined;
}

export function useKeywordFields(searchType: SearchType) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const userId = useUserSetting('loginEmail');
  const searchByKeywordDefaultFields = {
    value: storage.get(userId),
    onChange: (fields: SearchKeywordFields) => storage.set(userId, fields),
  };
  return {
    defaultFields: getDefaultKeywordFields(searchType, searchByKeywordDefaultFields),
    /** Stores a choice as the user's default. Warns and returns false for an empty one. */
    acceptChoice(fields: readonly MailSearchField[]): boolean {
      if (fields.length === 0) {
        void message.warning(t('search.select.at.least.one.item'));
        return false;
      }
      const { value, onChange } = searchByKeywordDefaultFields;
      onChange({
        subject: fields.includes('Subject'),
        body: searchType === 'mail' ? fields.includes('MailBody') : value.body,
        attachment: fields.includes('MailAttachment'),
      });
      return true;
    },
  };
}
