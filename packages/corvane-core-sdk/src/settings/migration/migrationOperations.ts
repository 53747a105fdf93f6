import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { MigrateStatus, type MigrateType } from 'corvane-interface';
import type { MigrationTaskCredentials } from 'corvane-request-routes';
import { confirmIfLost } from 'corvane-utils';
import { announce } from '../announce.ts';
import type { SettingsDeps } from '../SettingsModel.ts';
import { listMigrationTasks, type MigrationDeps } from './MigrationListV2ReactiveModel.ts';

export interface MigrateProcessData {
  migrateFinishedCount: number;
  migrateTotalCount: number;
  unmigrateMailNum: number;
  migrateStatus: MigrateStatus;
  migrateType: MigrateType;
}

function parseCount(text: string): EitherResult<number> {
  if (/^\d+$/.test(text)) return ok(Number(text));
  return err({
    code: GlobalErrCode.REQUEST_RESPONSE_MALFORMED,
    reason: `"${text}" is not a mail count.`,
  });
}

export async function getMigrateProcessData({
  requestClient,
}: SettingsDeps): Promise<EitherResult<MigrateProcessData>> {
  const response = await requestClient.request('MigrateGetProcessData', {});
  if (response.isErr()) return response;
  const { migrateFinishedCount, migrateTotalCount, migrateStatus, migrateType } =
    response.value.data;
  const finished = parseCount(migrateFinishedCount);
  if (finished.isErr()) return finished;
  return parseCount(migrateTotalCount).applyOnOk((total) => ({
    migrateFinishedCount: finished.value,
    migrateTotalCount: total,
    unmigrateMailNum: total - finished.value,
    migrateStatus,
    migrateType,
  }));
}

/** `isUpdate` replaces the credentials of a task that failed. */
export async function startMigrate(
  deps: SettingsDeps,
  source: { emailAddress: string; userName: string; password: string; isUpdate: boolean },
): Promise<EitherResult<undefined>> {
  const saved = await deps.requestClient.request(
    source.isUpdate ? 'MigrateUpdateTask' : 'MigrateCreateTask',
    {
      migrateAccount: source.emailAddress,
      migrateUserName: source.userName,
      migratePassword: source.password,
    },
  );
  if (saved.isErr()) return saved;
  const start = confirmIfLost<unknown>(
    () => deps.requestClient.request('MigrateStartTask', {}),
    async () =>
      (await getMigrateProcessData(deps)).applyOnOk(
        ({ migrateStatus }) => migrateStatus === MigrateStatus.BEGIN || undefined,
      ),
  );
  return announce(deps, start, 'UserSettingUpdate', { migrateStatus: MigrateStatus.BEGIN });
}

export async function getCurrentMigrateAccount({ requestClient }: SettingsDeps) {
  const response = await requestClient.request('MigrateGetCurrentAccount', {});
  return response.applyOnOk(({ migrateAccount }) => ({ emailAddress: migrateAccount }));
}

export async function getMigrateWeChatLoginQrCode({
  requestClient,
}: SettingsDeps): Promise<
  EitherResult<{ qrCodeId: string; qrCodeUrl: string; expireSeconds: number }>
> {
  const response = await requestClient.request('MigrateGetWeChatLoginQrCode', {});
  if (response.isErr()) return response;
  const { qrCodeId, qrCodeURL: qrCodeUrl, expiredIn } = response.value;
  if (qrCodeId && qrCodeUrl) return ok({ qrCodeId, qrCodeUrl, expireSeconds: expiredIn });
  return err({
    code: GlobalErrCode.MIGRATE_WECHAT_LOGIN_GET_QR_CODE_EMPTY,
    reason: `[getMigrateWeChatLoginQrCode] response data qrCode is empty(qrCodeId: ${qrCodeId}, qrCodeUrl: ${qrCodeUrl})`,
  });
}

export async function getMigrateWeChatLoginAvailable(
  { requestClient }: SettingsDeps,
  taskId: string,
) {
  const response = await requestClient.request('MigrateGetWeChatLoginAvailable', { taskId });
  return response.applyOnOk(({ available = false }) => ({ available }));
}

export async function getMigrateWeChatLoginScanResult(
  deps: SettingsDeps,
  scan: { qrCodeId: string; taskId: string },
) {
  const response = await deps.requestClient.request('MigrateGetWeChatScanResult', scan);
  if (response.isOk() && response.value.scanStatus === 'CONFIRMED') {
    deps.globalEventBus.emit('MigrationTaskUpdate', { id: scan.taskId, statusCode: 'INPROGRESS' });
  }
  return response.applyOnOk(({ scanStatus }) => ({ scanStatus }));
}

const startedStatuses: readonly string[] = ['INPROGRESS', 'COMPLETED'];

export function updateMigrationTaskV2(deps: MigrationDeps, credentials: MigrationTaskCredentials) {
  const { id, sourceAccount, sourceUserName } = credentials;
  // Only a task that has stopped is started.
  const write = confirmIfLost<unknown>(
    () => deps.requestClient.request('MigrateUpdateMigrationTaskV2', credentials),
    async () =>
      (await listMigrationTasks(deps)).applyOnOk(
        (tasks) =>
          tasks.some((task) => task.id === id && startedStatuses.includes(task.statusCode)) ||
          undefined,
      ),
  );
  return announce(deps, write, 'MigrationTaskUpdate', {
    id,
    sourceAccount,
    sourceUserName,
    statusCode: 'INPROGRESS',
  });
}

/** The progress of a task in each folder of its source. */
export async function getMigrationFoldersV2(
  { requestClient }: SettingsDeps,
  { id }: { id: string },
) {
  const response = await requestClient.request('MigrateGetFoldersV2', { id });
  return response.applyOnOk(({ folders = [] }) => ({ folders }));
}
