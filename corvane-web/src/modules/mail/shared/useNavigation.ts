import { useReactiveValue } from 'corvane-component';
import { useCoreSDK } from '#web/hooks/index.ts';

/** The current account's folders, tags and favourites. The caller re-renders on every change. */
export function useNavigation() {
  const { value } = useReactiveValue(useCoreSDK().mailSDK.getNavigationRM());
  return { navigationData: value };
}
