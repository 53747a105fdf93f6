import type { BasicError } from 'corvane-err-utils';
import { z } from 'zod';

const responseWithMessage = z.object({ resultMsg: z.string() });

/** Copies an error, with the `resultMsg` of its response as the message for the user. */
export function transformErrorResponse<E extends BasicError & { responseData?: unknown }>(
  error: E,
): E {
  return { ...error, message: responseWithMessage.safeParse(error.responseData).data?.resultMsg };
}
