import type { BasicError, EitherResult } from 'corvane-err-utils';
import { useAsyncResult } from '#web/hooks/index.ts';

/** Like `useAsyncResult`, with the Result taken apart. */
export function useSettingsRequest<Data>(read: () => Promise<EitherResult<Data>>): {
  data?: Data;
  error?: BasicError;
  reload: () => void;
} {
  const { result, reload } = useAsyncResult(read);
  if (!result) return { reload };
  return result.isOk() ? { data: result.value, reload } : { error: result.value, reload };
}
