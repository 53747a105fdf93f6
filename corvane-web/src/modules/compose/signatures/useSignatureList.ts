/*
 * Subscribes a component to the signature list and adds a way to reload it.
 */
import { useReactiveValue } from 'corvane-component';
import { useCoreSDK } from '#web/hooks/index.ts';

export function useSignatureList() {
  const model = useCoreSDK().settingsSDK.getSignatureListRM();
  return { ...useReactiveValue(model).value, reload: () => model.reload() };
}
