import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { jsonParse } from 'corvane-spec';

/** Anything with a JSON form. */
export type StoredItem = NonNullable<unknown> | null;

/** Reads an item of the page's local storage; a key that is not stored returns nothing. */
export function getItem(storedKey: string): EitherResult<unknown> {
  let text: string | null;
  try {
    text = localStorage.getItem(storedKey);
  } catch (cause) {
    const reason = `Read storage Error. ${cause instanceof Error ? cause.message : ''}`;
    return err({ code: GlobalErrCode.LOCAL_STORAGE_DATA_READ_ERROR, reason, cause });
  }
  if (text === null) return ok();
  const item = jsonParse(text);
  if (item.isOk()) return item;
  return err({
    code: GlobalErrCode.LOCAL_STORAGE_DATA_PARSE_ERROR,
    reason: 'cached data parse error',
    cause: item.value,
  });
}

/** Writes an item to the page's local storage; one without a JSON form leaves the old one there. */
export function setItem(storedKey: string, item: StoredItem): EitherResult<undefined> {
  try {
    const text: string | undefined = JSON.stringify(item);
    // The storage would keep the word "undefined", at which every later reading fails.
    if (text === undefined) throw new TypeError('There is nothing to store');
    localStorage.setItem(storedKey, text);
    return ok();
  } catch (cause) {
    const reason = `Update storage Error. ${cause ?? ''}`;
    return err({ code: GlobalErrCode.LOCAL_STORAGE_DATA_UPDATE_ERROR, reason, cause });
  }
}

/** Removes an item from the page's local storage, if that can be reached. */
export function removeItem(storedKey: string): void {
  try {
    localStorage.removeItem(storedKey);
  } catch (error) {
    console.warn('An item of the local storage could not be removed', error);
  }
}
