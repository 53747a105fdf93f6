import type { MigrationTask } from 'corvane-request-routes';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { type SettingsDeps, SettingsModel } from '../SettingsModel.ts';

export class MigrationListV2ReactiveModel extends SettingsModel<{
  tasks: readonly MigrationTask[];
}> {
  constructor(deps: SettingsDeps & Pick<SdkDeps, 'getUserSettingField'>) {
    super(deps, {
      initial: { tasks: [] },
      async fetch() {
        const email = await deps.getUserSettingField('email');
        const response = await deps.requestClient.request('MigrateGetMigrationTasksV2', { email });
        return response.applyOnOk(({ taskInfos = [] }) => ({ tasks: taskInfos }));
      },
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
