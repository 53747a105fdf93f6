import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { ServerTask } from 'corvane-request-routes';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import * as z from 'zod/mini';
import type { BaseDeps } from '../base/baseDeps.ts';
import { checkResponse } from '../base/checkResponse.ts';
import { withoutValue } from '../base/withoutValue.ts';

export interface ServerTaskDeps extends BaseDeps {
  getServerTaskListRM(): ServerTaskListReactiveModel;
}

export const taskListSchema = z.array(z.object({ taskType: z.string() }));

export async function getAllTask({ requestClient }: BaseDeps): Promise<EitherResult<ServerTask[]>> {
  const response = await requestClient.request('GetAllTaskList', {});
  const result = checkResponse(
    'GetAllTaskList',
    response,
    z.object({ taskList: z.optional(taskListSchema) }),
  );
  if (result.isErr()) return result;
  if (result.value.taskList) return ok(result.value.taskList);
  return err({
    code: GlobalErrCode.SERVER_TASK_GET_ALL_TASK_RESPONSE_NO_TASKLIST,
    reason: '[GetAllTaskList] response data no taskList',
  });
}

/** Announces the list that came back with a new task. */
export function publishServerTasks(deps: ServerTaskDeps, taskList: readonly ServerTask[]): void {
  // The list model is created on demand, and has to exist to receive the event.
  deps.getServerTaskListRM();
  deps.globalEventBus.emit('ServerTaskListUpdate', { taskList });
}

/** The mailbox's background tasks. Empty until loaded; a failed load keeps the last list. */
export class ServerTaskListReactiveModel extends ReactiveModel<{
  taskList: readonly ServerTask[];
}> {
  private readonly deps: BaseDeps;
  private readonly version = new VersionMutex();
  private readonly unsubscribe: () => void;
  private hasLoadFailed = false;

  constructor(deps: BaseDeps) {
    super({ initValue: { taskList: [] } });
    this.deps = deps;
    this.unsubscribe = deps.globalEventBus.on('ServerTaskListUpdate', ({ taskList }) => {
      // A response that is still on its way may lack the newest task.
      this.version.update();
      this.setValue({ taskList });
    });
    void this.reload();
  }

  async reload(): Promise<EitherResult<undefined>> {
    const ticket = this.version.update();
    const result = await getAllTask(this.deps);
    if (!ticket.isExpired()) {
      this.hasLoadFailed = result.isErr();
      if (result.isOk()) this.setValue({ taskList: result.value });
    }
    return withoutValue(result);
  }

  /** For a reader that comes later, perhaps when the service can be reached again. */
  retryFailedLoad(): void {
    if (!this.hasLoadFailed) return;
    this.hasLoadFailed = false;
    void this.reload();
  }

  override deactivate(): void {
    this.unsubscribe();
  }
}
