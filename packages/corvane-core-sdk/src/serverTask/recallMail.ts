import { type EitherResult, ok } from 'corvane-err-utils';
import type { RequestParameters } from 'corvane-request-routes';
import * as z from 'zod/mini';
import { checkResponse } from '../base/checkResponse.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { pollingServerTask } from './pollingServerTask.ts';
import { publishServerTasks, taskListSchema } from './ServerTaskListReactiveModel.ts';
import { getRecallMailTask } from './ServerTaskReactiveModel.ts';

/** Starts recalling a sent mail. Its detail model shows the progress and the outcome. */
export async function recallMail(
  deps: SdkDeps,
  request: RequestParameters<'CreateRecallMailTask'>,
): Promise<EitherResult<undefined>> {
  const response = await deps.requestClient.request('CreateRecallMailTask', request);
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
