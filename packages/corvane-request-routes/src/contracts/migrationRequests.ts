import type { MigrateStatus, MigrateType } from 'corvane-interface';

type Empty = Record<string, never>;
type Source = { migrateAccount: string; migrateUserName: string; migratePassword: string };

/** Copying the mail of another provider's mailbox into this one. */
export interface MigrationRequests {
  MigrateCreateTask(parameters: Source): unknown;
  MigrateUpdateTask(parameters: Source): unknown;
  MigrateStartTask(parameters: Empty): unknown;
  MigrateGetCurrentAccount(parameters: Empty): { migrateAccount: string };
  MigrateGetProcessData(parameters: Empty): {
    data: {
      migrateFinishedCount: string;
      migrateTotalCount: string;
      migrateStatus: MigrateStatus;
      migrateType: MigrateType;
    };
  };

  MigrateGetMigrationTasksV2(parameters: { email: string }): { taskInfos?: MigrationTask[] };
  MigrateUpdateMigrationTaskV2(parameters: MigrationTaskCredentials): unknown;
  MigrateGetFoldersV2(parameters: { id: string }): { folders?: MigrationFolder[] };

  MigrateGetWeChatLoginAvailable(parameters: { taskId: string }): { available?: boolean };
  MigrateGetWeChatLoginQrCode(parameters: Empty): {
    qrCodeId?: string;
    qrCodeURL?: string;
    expiredIn: number;
  };
  /** Once the scan is confirmed, the service starts the task. */
  MigrateGetWeChatScanResult(parameters: { qrCodeId: string; taskId: string }): {
    scanStatus: 'WAITING' | 'CONFIRMED' | 'EXPIRED';
  };
}

export interface MigrationTask {
  id: string;
  sourceAccount: string;
  sourceUserName: string;
  /** "COMPLETED", "INPROGRESS", "PAUSED", "WAIT_FOR_PASSWORD" or "AUTH_FAILED". */
  statusCode: string;
  finishedCount?: number;
  totalCount?: number;
}

export type MigrationTaskCredentials = {
  id: string;
  sourceAccount?: string;
  sourceUserName?: string;
  sourcePassword?: string;
};

export interface MigrationFolder {
  name: string;
  finishedCount: number;
  totalCount: number;
}
