import { createUserIsolatedStorage } from 'corvane-utils/dom';

/** In which parts of a mail a keyword is looked for. */
export type SearchKeywordFields = { subject: boolean; body: boolean; attachment: boolean };

const defaultFields: SearchKeywordFields = { subject: true, body: true, attachment: true };
const storedKey = 'searchKeywordFields';

/** Remembers each user's choice of keyword fields; what can't be read is the default choice. */
export function createSearchKeywordFieldsStorage({ appId }: { appId: string }) {
  return {
    get(userId: string | undefined): SearchKeywordFields {
      if (!userId) return defaultFields;
      const stored = createUserIsolatedStorage({ userId, appId }).getItem(storedKey);
      return stored.isOk() && isSearchKeywordFields(stored.value) ? stored.value : defaultFields;
    },
    set(userId: string | undefined, fields: SearchKeywordFields): void {
      if (userId) createUserIsolatedStorage({ userId, appId }).setItem(storedKey, fields);
    },
  };
}

function isSearchKeywordFields(value: unknown): value is SearchKeywordFields {
  return (
    typeof value === 'object' &&
    value !== null &&
    'subject' in value &&
    'body' in value &&
    'attachment' in value &&
    [value.subject, value.body, value.attachment].every((flag) => typeof flag === 'boolean')
  );
}
