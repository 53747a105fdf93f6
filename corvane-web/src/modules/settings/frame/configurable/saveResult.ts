import type { BasicError, EitherResult } from 'corvane-err-utils';

export type SaveResult<Data> =
  | { status: 'success'; message?: string }
  | { status: 'allFailed'; error: BasicError }
  | { status: 'partialFailed'; error: BasicError; savedKeys?: readonly (keyof Data)[] };

/** The outcome of a save that takes one request. */
export function toSaveResult<Data>(result: EitherResult<unknown>): SaveResult<Data> {
  return result.isErr() ? { status: 'allFailed', error: result.value } : { status: 'success' };
}

export interface SavePart<Data> {
  keys: readonly (keyof Data)[];
  /** Receives the changes of `keys`; not called when there are none. */
  save: (changes: Partial<Data>) => Promise<EitherResult<unknown>>;
}

/** Rejects parts that leave out a member of the data, which the page would call saved all the same. */
type Complete<Data, Part extends SavePart<Data>> = [
  Exclude<keyof Data, Part['keys'][number]>,
] extends [never]
  ? unknown
  : { unsavedKeys: Exclude<keyof Data, Part['keys'][number]> };

/** Saves members that live in different stores with one request for each store. */
export async function saveInParts<Data extends object, const Part extends SavePart<Data>>(
  changes: Partial<Data>,
  parts: readonly Part[] & Complete<Data, Part>,
): Promise<SaveResult<Data>> {
  const savedKeys: (keyof Data)[] = [];
  let error: BasicError | undefined;
  await Promise.all(
    parts.map(async ({ keys, save }) => {
      const changedKeys = keys.filter((key) => key in changes);
      if (changedKeys.length === 0) return;
      const own: Partial<Data> = {};
      for (const key of changedKeys) own[key] = changes[key];
      const result = await save(own);
      if (result.isErr()) error ??= result.value;
      else savedKeys.push(...changedKeys);
    }),
  );
  if (!error) return { status: 'success' };
  return savedKeys.length > 0
    ? { status: 'partialFailed', error, savedKeys }
    : { status: 'allFailed', error };
}

/** The keys of a record that was written as a literal, and so has no others. */
export const keysOf = <Key extends string>(record: Record<Key, unknown>) =>
  Object.keys(record) as Key[];
