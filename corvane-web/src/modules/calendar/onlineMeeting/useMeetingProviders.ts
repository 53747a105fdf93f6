import { usePromiseResource } from 'corvane-component';
import type { EitherResult } from 'corvane-err-utils';
import type {
  CreatedOnlineMeeting,
  OnlineMeetingCreationInput,
  RequestClient,
} from 'corvane-request-routes';
import { useEffect } from 'react';
import { useCoreSDK, useGrayConfig, useServerAbility } from '#web/hooks/index.ts';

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
  const creationEnabledProviders = rolledOut.flatMap((key) => findMeetingProvider(key) ?? []);
  const hasCreationEnabledProvider = creationEnabledProviders.length > 0;
  const isNeeded = isOnlineMeetingAPISupported && hasCreationEnabledProvider;

  const {
    resource: meetingCapabilitiesResource,
    connectPromise,
    reconnect,
  } = usePromiseResource<{
    requestClient: RequestClient;
    capabilitiesResult: EitherResult<{ providers: { provider: string }[] }>;
  }>();
  useEffect(() => {
    if (!isNeeded) return;
    connectPromise(async () => ({
      requestClient,
      capabilitiesResult: await requestClient.request('OnlineMeetingGetCapabilities', {}),
    }));
  }, [isNeeded, requestClient, connectPromise]);

  const loaded = meetingCapabilitiesResource?.data;
  const isCurrent = isNeeded && loaded?.requestClient === requestClient;
  const result = isCurrent ? loaded.capabilitiesResult : undefined;
  const supported = result?.isOk() ? result.value.providers.map(({ provider }) => provider) : [];
  return {
    availableMeetingProviders: creationEnabledProviders.filter(({ provider }) =>
      supported.includes(provider),
    ),
    capabilitiesError: result?.isErr() ? result.value : undefined,
    retryCapabilities: reconnect,
  };
}
