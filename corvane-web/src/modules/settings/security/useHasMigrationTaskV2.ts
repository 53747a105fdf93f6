import { useFeatureSet } from '#web/hooks/index.ts';
import { useMigrationTaskListV2 } from '../migration/useMigrationTaskListV2.ts';

export function useHasMigrationTaskV2(): {
  loading: boolean;
  hasMigrationTaskV2?: boolean;
  hasUnStartedMigrationTaskV2?: boolean;
} {
  const { enableV2MigrateAPI } = useFeatureSet();
  const { tasks, isLoading, loadError } = useMigrationTaskListV2({
    disableV2MigrateAPI: !enableV2MigrateAPI,
  });
  if (!enableV2MigrateAPI || loadError) return { loading: false, hasMigrationTaskV2: false };
  if (isLoading) return { loading: true };
  return {
    loading: false,
    hasMigrationTaskV2: tasks.length > 0,
    hasUnStartedMigrationTaskV2: tasks.some(({ statusCode }) => statusCode === 'WAIT_FOR_PASSWORD'),
  };
}
