import type { ServerTask } from 'corvane-request-routes';
import { ReactiveModel } from 'corvane-utils';
import type { ServerTaskDeps, ServerTaskListReactiveModel } from './ServerTaskListReactiveModel.ts';

/** Follows one task of the list, and keeps its last state once it leaves the list. */
export class ServerTaskReactiveModel extends ReactiveModel<{ task?: ServerTask }> {
  readonly #unsubscribe: () => void;

  constructor(
    listModel: ServerTaskListReactiveModel,
    findTask: (taskList: readonly ServerTask[]) => ServerTask | undefined,
  ) {
    super({ initValue: { task: findTask(listModel.value.taskList) } });
    listModel.retryFailedLoad();
    this.#unsubscribe = listModel.onUpdate(({ taskList }) => {
      const task = findTask(taskList);
      if (task && task !== this.value.task) this.setValue({ task });
    });
  }

  override deactivate(): void {
    this.#unsubscribe();
  }
}

/** Follows the latest recall, as one that reached only some recipients can be repeated. */
export function getRecallMailTask(
  deps: ServerTaskDeps,
  { mailId }: { mailId: string },
): ServerTaskReactiveModel {
  return new ServerTaskReactiveModel(deps.getServerTaskListRM(), (taskList) =>
    findNewestTask(taskList, (task) => isRecallOf(task, mailId)),
  );
}

/** A mail can have several packages; without `taskId`, follows the first in the list. */
export function getPackageAttachmentsTaskReactiveModel(
  deps: ServerTaskDeps,
  { mailId, taskId }: { mailId: string; taskId?: string },
): ServerTaskReactiveModel {
  return new ServerTaskReactiveModel(deps.getServerTaskListRM(), (taskList) =>
    taskList.find((task) => isPackageTaskOf(task, mailId) && (!taskId || task.id === taskId)),
  );
}

export function isRecallOf(task: ServerTask, mailId: string): boolean {
  return task.taskType === 'MailRevokeRequest' && task.createMailRevokeTaskReq?.mailId === mailId;
}

export function isPackageTaskOf(task: ServerTask, mailId: string): boolean {
  return (
    task.taskType === 'PackAttachmentsRequest' && task.packAttachmentsTaskReq?.mailId === mailId
  );
}

export function findNewestTask(
  taskList: readonly ServerTask[],
  matches: (task: ServerTask) => boolean,
): ServerTask | undefined {
  return taskList.filter(matches).toSorted((a, b) => b.createTime - a.createTime)[0];
}
