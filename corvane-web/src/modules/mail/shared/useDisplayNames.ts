import { useObservable } from 'corvane-component';
import type { DisplayInfo } from 'corvane-request-routes';
import { useEffect, useReducer, useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

interface NamesRequest {
  /** From each email address to the name that it shows when the service knows none. */
  emailsWithDefaultName: Readonly<Record<string, string>>;
  /** Requests nothing; every address has its default name. */
  skip?: boolean;
}

interface NameRequest {
  email?: string;
  defaultName: string;
  skip?: boolean;
}

export interface DisplayNameEntry {
  name: string;
  isLoading: boolean;
  displayInfo?: DisplayInfo;
}

export function useDisplayNamesWithInfo({ emailsWithDefaultName, skip }: NamesRequest): {
  emailsWithName: Record<string, DisplayNameEntry>;
} {
  const { peopleSDK } = useCoreSDK();
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  const version = useObservable(peopleSDK.displayInfoVersion);

  const entries = Object.entries(emailsWithDefaultName).map(([email, defaultName]) => {
    const known = skip || !email ? { displayInfo: undefined } : peopleSDK.peekDisplayInfo(email);
    const displayInfo = known?.displayInfo;
    const name = displayInfo?.displayName || defaultName;
    return [email, { name, isLoading: !known, displayInfo }] as const;
  });

  // As JSON, because callers build their record anew in every render.
  const missing = JSON.stringify(entries.flatMap(([email, one]) => (one.isLoading ? email : [])));
  // biome-ignore lint/correctness/useExhaustiveDependencies: a reset can drop names that were loaded but not yet rendered
  useEffect(() => {
    const emails: string[] = JSON.parse(missing);
    if (emails.length > 0) void Promise.all(emails.map(peopleSDK.loadDisplayInfo)).then(rerender);
  }, [missing, peopleSDK, version]);

  return { emailsWithName: Object.fromEntries(entries) };
}

export function useDisplayNames(request: NamesRequest) {
  const entries = Object.entries(useDisplayNamesWithInfo(request).emailsWithName);
  return {
    emailsWithName: Object.fromEntries(
      entries.map(([email, { name, isLoading }]) => [email, { name, isLoading }]),
    ),
  };
}

export function useDisplayNameAndAvatar({ email, defaultName, skip }: NameRequest) {
  const { emailsWithName } = useDisplayNamesWithInfo({
    emailsWithDefaultName: email ? { [email]: defaultName } : {},
    skip,
  });
  const entry = email ? emailsWithName[email] : undefined;
  return {
    displayName: entry?.name || defaultName,
    isLoading: entry?.isLoading ?? false,
    avatar: entry?.displayInfo?.type === 'USER' ? entry.displayInfo.user?.avatar : undefined,
  };
}

export function useDisplayName(request: NameRequest) {
  const { displayName, isLoading } = useDisplayNameAndAvatar(request);
  return { displayName, isLoading };
}

/** Shows no name until the service has responded, rather than one that is then replaced. */
export function useDisplayNameAndAvatarAfterRequest(request: NameRequest) {
  const { email } = request;
  const result = useDisplayNameAndAvatar(request);
  const [settled, setSettled] = useState<{ email?: string; name: string }>();
  if (result.isLoading) {
    return { ...result, displayName: settled && settled.email === email ? settled.name : '' };
  }
  if (settled?.name !== result.displayName || settled.email !== email) {
    setSettled({ email, name: result.displayName });
  }
  return result;
}

export const useDisplayNameAfterRequest = (request: NameRequest) =>
  useDisplayNameAndAvatarAfterRequest(request).displayName;
