import { useReactiveValue } from 'corvane-component';
import { useCoreSDK } from '../host/coreSDK.tsx';

/** The identities that the user can send as; the lists are empty until they have loaded. */
export function useSendersInfo() {
  return useReactiveValue(useCoreSDK().settingsSDK.getSendersInfoRM()).value;
}
