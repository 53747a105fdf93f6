import { type EitherResult, ok } from 'corvane-err-utils';
import type { RequestParameters } from 'corvane-request-routes';
import { confirmIfLost } from 'corvane-utils';
import * as z from 'zod/mini';
import { checkResponse } from '../base/checkResponse.ts';
import { noteItems } from '../base/noteItems.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { pollingServerTask } from './pollingServerTask.ts';
import { getAllTask, publishServerTasks, taskListSchema } from './ServerTaskListReactiveModel.ts';
import { getRecallMailTask, isRecallOf } from './ServerTaskReactiveModel.ts';

/** Starts recalling a sent mail. Its detail model shows the progress and the outcome. */
export async function recallMail(
  deps: SdkDeps,
  request: RequestParameters<'CreateRecallMailTask'>,
): Promise<EitherResult<undefined>> {
  const noted = await noteItems(() => getAllTask(deps));
  if (noted.isErr()) return noted;
  const response = await confirmIfLost(
    () => deps.requestClient.request('CreateRecallMailTask', request),
    async () =>
      (await getAllTask(deps)).applyOnOk((taskList) =>
        taskList.some((task) => isRecallOf(task, request.mailId) && noted.value(task))
          ? { taskList }
          : undefined,
      ),
  );
  const result = checkResponse(
    'CreateRecallMailTask',
    response,
    z.object({ taskList: taskListSchema }),
  );
  if (result.isErr()) return result;
  publishServerTasks(deps, result.value.taskList);
  void pollingServerTask(deps, getRecallMailTask(deps, request));
  return ok();
}
