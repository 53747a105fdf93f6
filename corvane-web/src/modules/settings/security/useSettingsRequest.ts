import { usePromiseResource } from 'corvane-component';
import type { BasicError, EitherResult } from 'corvane-err-utils';
import { useEffect } from 'react';

/** Sends a request on mount, and again when `read` changes. Late responses are dropped. */
export function useSettingsRequest<Data>(read: () => Promise<EitherResult<Data>>): {
  data?: Data;
  error?: BasicError;
  reload: () => void;
} {
  const { resource, connectPromise, disconnect, reconnect } =
    usePromiseResource<EitherResult<Data>>();
  useEffect(() => {
    connectPromise(read);
    return disconnect;
  }, [read, connectPromise, disconnect]);
  const result = resource?.data;
  if (!result) return { reload: reconnect };
  return result.isOk()
    ? { data: result.value, reload: reconnect }
    : { error: result.value, reload: reconnect };
}
