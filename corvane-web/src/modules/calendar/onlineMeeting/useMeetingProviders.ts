/*
 * Works out which meeting providers the user can choose, and holds the request that creates a
 * meeting with each. A provider has to pass three checks: it is defined here, the account's gray
 * config names it, and the server's capabilities list it. The capabilities are requested once the
 * first two leave something to ask about.
 */
import type { EitherResult } from 'corvane-err-utils';
import type {
  CreatedOnlineMeeting,
  OnlineMeetingCreationInput,
  RequestClient,
} from 'corvane-request-routes';
import { useMemo } from 'react';
import { useAsyncResult, useCoreSDK, useGrayConfig, useServerAbility } from '#web/hooks/index.ts';

const providerDefinitions = [
  { provider: 'PALLWICK', titleKey: 'calendar.onlineMeeting.provider.PALLWICK' },
] as const;

export type MeetingProvider = (typeof providerDefinitions)[number];

interface ProviderActions {
  create(
    requestClient: RequestClient,
    input: OnlineMeetingCreationInput,
  ): Promise<EitherResult<CreatedOnlineMeeting>>;
}

/**
 * The `Record` type makes a new definition without an action fail to compile.
 */
export const calendarOnlineMeetingActions: Record<MeetingProvider['provider'], ProviderActions> = {
  PALLWICK: { create: (client, input) => client.request('OnlineMeetingCreate', input) },
};

export function findMeetingProvider(provider: string): MeetingProvider | undefined {
  return providerDefinitions.find((definition) => definition.provider === provider);
}

/** The providers that are rolled out to the account and that its server supports. */
export function useMeetingProviders() {
  const { requestClient } = useCoreSDK().deps;
  const isOnlineMeetingAPISupported = useServerAbility().onlineMeetingAPI;
  const rolledOut = useGrayConfig().gray_online_meeting_providers?.split(',') ?? [];
  // Unknown keys become empty arrays and vanish. The order of the config is the order of the
  // options.
  const creationEnabledProviders = rolledOut.flatMap((key) => findMeetingProvider(key) ?? []);
  const hasCreationEnabledProvider = creationEnabledProviders.length > 0;
  const isNeeded = isOnlineMeetingAPISupported && hasCreationEnabledProvider;

  // `useMemo` keeps the same function between renders until one of its two inputs changes.
  const { isLoading, data, error, reload } = useAsyncResult(
    useMemo(
      () =>
        isNeeded ? () => requestClient.request('OnlineMeetingGetCapabilities', {}) : undefined,
      [isNeeded, requestClient],
    ),
  );
  // Empty while the request is running or after it failed, so no provider is offered then.
  const supported = data?.providers.map(({ provider }) => provider) ?? [];
  return {
    availableMeetingProviders: creationEnabledProviders.filter(({ provider }) =>
      supported.includes(provider),
    ),
    isLoadingCapabilities: isNeeded && isLoading,
    capabilitiesError: error,
    retryCapabilities: reload,
  };
}
