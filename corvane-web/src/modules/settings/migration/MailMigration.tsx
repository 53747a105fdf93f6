/*
 * Picks the migration view from the feature flags and the task list. The older form appears just
 * when its flag is on and the list is empty; otherwise the task table does.
 */
import { useFeatureSet } from '#web/hooks/index.ts';
import {
  type AccountPageProps,
  createAccountPage,
  SettingsLoading,
  SettingsPage,
} from '../frame/index.ts';
import { MailMigrationV1 } from './MailMigrationV1.tsx';
import { MailMigrationV2 } from './MailMigrationV2.tsx';
import { useMigrationTaskListV2 } from './useMigrationTaskListV2.ts';

function MailMigrationContent(page: AccountPageProps) {
  const { enableV2MigrateAPI, enableMigrationV1 } = useFeatureSet();
  const list = useMigrationTaskListV2({ disableV2MigrateAPI: !enableV2MigrateAPI });
  // Without this wait, the older form could show briefly before the tasks arrive.
  if (enableV2MigrateAPI && list.isLoading)
    return <SettingsPage {...page} content={<SettingsLoading />} />;
  if (enableMigrationV1 && list.tasks.length === 0) return <MailMigrationV1 {...page} />;
  return <MailMigrationV2 {...page} list={list} />;
}

export const MailMigration = createAccountPage('settings.migration.title', MailMigrationContent);
