/*
 * Wraps the data directory service for the settings page and keeps the state of a move. Service
 * calls go through one helper, so a rejected promise and a returned error look the same to the
 * caller. Selecting a target stores a candidate, and confirming uses the id of that candidate, so
 * selection has to come first.
 */
import {
  deserializeResult,
  type EitherResult,
  err,
  GlobalErrCode,
  ok,
  type SerializedResult,
} from 'corvane-err-utils';
import { useCallback, useState } from 'react';
import type { DataDirectoryCandidate } from '#common/bridge/dataDirectory.ts';
import { type LocalDataServices, useAsyncResult } from '#web/hooks/index.ts';

export async function invokeDataDirectoryService<T>(
  call: () => Promise<SerializedResult<T>>,
): Promise<EitherResult<T>> {
  try {
    return deserializeResult(await call());
  } catch (cause) {
    // Whatever is thrown, by the call or while reading its result, gets this one code, with the
    // message as the reason. A thrown value that isn't an Error is turned into a string.
    const code = GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_FILE_SYSTEM_OPERATION_FAILED;
    return err(
      cause instanceof Error
        ? { code, reason: cause.message, cause }
        : { code, reason: String(cause) },
    );
  }
}

/** Where the data is, and the steps of moving it. */
export function useDataDirectory(service: LocalDataServices['dataDirectory']) {
  const { result: info, reload } = useAsyncResult(
    useCallback(() => invokeDataDirectoryService(() => service.getInfo()), [service]),
  );
  const [candidate, setCandidate] = useState<DataDirectoryCandidate>();
  const [activity, setActivity] = useState<'selecting' | 'moving'>();

  return {
    info,
    reload,
    candidate,
    activity,
    async selectTarget(): Promise<EitherResult<unknown>> {
      setActivity('selecting');
      const selected = await invokeDataDirectoryService(() => service.selectTarget());
      setActivity(undefined);
      if (selected.isOk()) setCandidate(selected.value);
      return selected;
    },
    dismissCandidate: () => setCandidate(undefined),
    async confirmMigration(): Promise<EitherResult<unknown>> {
      // With no candidate there is nothing to move, so this succeeds without calling the service.
      if (!candidate) return ok();
      setActivity('moving');
      const { candidateId } = candidate;
      const started = await invokeDataDirectoryService(() => service.confirmMigration(candidateId));
      // The dialog stays busy until the application quits.
      if (started.isOk() && started.value.status === 'relaunching') return started;
      // Any outcome other than a relaunch ends the busy state and drops the candidate, so another
      // attempt starts with selecting a location again.
      setActivity(undefined);
      setCandidate(undefined);
      return started;
    },
  };
}
