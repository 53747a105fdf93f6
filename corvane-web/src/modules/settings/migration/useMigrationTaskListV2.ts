import { useReactiveValue } from 'corvane-component';
import { useCoreSDK } from '#web/hooks/index.ts';

const initial = { tasks: [], isLoading: true, error: undefined };

/** With `disableV2MigrateAPI`, requests nothing and stays in the loading state. */
export function useMigrationTaskListV2({ disableV2MigrateAPI = false } = {}) {
  const { settingsSDK } = useCoreSDK();
  const model = disableV2MigrateAPI ? undefined : settingsSDK.getMigrationListV2RM();
  const { tasks, isLoading, error } = useReactiveValue(model, initial).value;
  return { tasks, isLoading, loadError: error };
}
