import { MigrateStatus } from 'corvane-interface';
import { useEffect, useEffectEvent } from 'react';
import { useUserAgent, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** Explains why older mail may be missing while the mailbox is being migrated. */
export function useMailMigrationNotice(): void {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const isMigrating = useUserSetting('migrateStatus') === MigrateStatus.BEGIN;
  const show = useEffectEvent(() =>
    message.info({ key: 'migration', content: t('notice.migration.running'), duration: 8 }),
  );
  useEffect(() => {
    if (isMigrating) void show();
  }, [isMigrating]);
}
