import type { EitherResult } from 'corvane-err-utils';
import type { MigrationTask } from 'corvane-request-routes';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { type SettingsDeps, SettingsModel } from '../SettingsModel.ts';

export type MigrationDeps = SettingsDeps & Pick<SdkDeps, 'getUserSettingField'>;

export async function listMigrationTasks({
  requestClient,
  getUserSettingField,
}: MigrationDeps): Promise<EitherResult<readonly MigrationTask[]>> {
  const email = await getUserSettingField('email');
  const response = await requestClient.request('MigrateGetMigrationTasksV2', { email });
  return response.applyOnOk(({ taskInfos = [] }) => taskInfos);
}

export class MigrationListV2ReactiveModel extends SettingsModel<{
  tasks: readonly MigrationTask[];
}> {
  constructor(deps: MigrationDeps) {
    super(deps, {
      initial: { tasks: [] },
      fetch: async () => (await listMigrationTasks(deps)).applyOnOk((tasks) => ({ tasks })),
    });
    this.follow({
      MigrationTaskListUpdate: this.refresh,
      MigrationTaskUpdate: ({ id, statusCode, sourceAccount, sourceUserName }) =>
        this.commit({
          tasks: this.value.tasks.map((task) =>
            task.id === id
              ? {
                  ...task,
                  statusCode,
                  sourceAccount: sourceAccount ?? task.sourceAccount,
                  sourceUserName: sourceUserName ?? task.sourceUserName,
                }
              : task,
          ),
        }),
    });
  }
}
