import { useEffect, useEffectEvent } from 'react';
import { createHostInterface } from './createHostInterface.tsx';
import type { UserAgent } from './userAgentTypes.ts';

const userAgent = createHostInterface<UserAgent>(
  'useUserAgent must be used within a UserAgentContextProvider',
);

export const UserAgentContextProvider = userAgent.Provider;
export const CrossAccountUserAgentContextProvider = userAgent.CrossAccountProvider;

/** What the host offers around the page. */
export const useUserAgent = userAgent.useApi;

/** The same for one account, or nothing where one user agent serves all of them. */
export const useAccountUserAgentApi = userAgent.useAccountApi;

/** Calls `save` before the application ends. To the host, a page that has one is an open editor. */
export function useBeforeQuit(save: (() => Promise<unknown>) | undefined): void {
  const { beforeQuit } = useUserAgent();
  const saveLatest = useEffectEvent(async () => save?.());
  const isWanted = save !== undefined;
  useEffect(
    () => (isWanted ? beforeQuit?.(() => saveLatest()) : undefined),
    [isWanted, beforeQuit],
  );
}

/** The host waits for five seconds in all. */
const quitSaveTimeoutMs = 3000;

/** For a task of `beforeQuit`: resolves after a running save or send, unless that takes long. */
export async function finishBeforeQuit(running: Promise<unknown> | undefined): Promise<void> {
  const timeout = new Promise((resolve) => setTimeout(resolve, quitSaveTimeoutMs));
  await Promise.race([running, timeout]);
}

/** Has the application end after a running save or send, unless that takes long. */
export function useSaveBeforeQuit(getRunning: () => Promise<unknown> | undefined): void {
  useBeforeQuit(() => finishBeforeQuit(getRunning()));
}

/** @deprecated Take `downloadFile` of `useUserAgent`. */
export const useDownloadFile = () => useUserAgent().downloadFile;
