import type { BasicError, EitherResult } from 'corvane-err-utils';

export type SaveResult<Data> =
  | { status: 'success'; message?: string }
  | { status: 'allFailed'; error: BasicError }
  | { status: 'partialFailed'; error: BasicError; savedKeys?: readonly (keyof Data)[] };

/** The outcome of a save that takes one request. */
export function toSaveResult<Data>(result: EitherResult<unknown>): SaveResult<Data> {
  return result.isErr() ? { status: 'allFailed', error: result.value } : { status: 'success' };
}

type Save<Data> = (changes: Partial<Data>) => Promise<EitherResult<unknown>>;

/** Saves each changed member as `getSave` says, those that have the same in one request. */
export async function saveInParts<Data extends object>(
  changes: Partial<Data>,
  getSave: (key: keyof Data) => Save<Data>,
): Promise<SaveResult<Data>> {
  const parts = Map.groupBy(Object.keys(changes) as (keyof Data)[], getSave);
  const savedKeys: (keyof Data)[] = [];
  let error: BasicError | undefined;
  await Promise.all(
    [...parts].map(async ([save, keys]) => {
      const own: Partial<Data> = {};
      for (const key of keys) own[key] = changes[key];
      const result = await save(own);
      if (result.isErr()) error ??= result.value;
      else savedKeys.push(...keys);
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
