/*
 * Turns the text of one event into an answer frame with a flag for its end, or into an error. The
 * parsed JSON is tried as an answer first and as a failure second, so whatever lacks `success:
 * true` is read as a failure.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { AnswerFrame } from 'corvane-interface';
import { jsonParse } from 'corvane-spec';
import * as z from 'zod/mini';

type Answer = Extract<AnswerFrame, { success: true }>;

const unreadable = 'trigger tessild error';

/**
 * A malformed `data` becomes undefined instead of failing the frame:
 * `{"success":true,"data":{"content":5}}` still counts as an unfinished answer.
 */
const answerFrame = z.object({
  success: z.literal(true),
  data: z.catch(
    z.optional(z.object({ finished: z.optional(z.boolean()), content: z.optional(z.string()) })),
    undefined,
  ),
});
const failureFrame = z.object({
  code: z.catch(z.optional(z.union([z.number(), z.string()])), undefined),
  message: z.catch(z.optional(z.string()), undefined),
});

/** Reads one event of the assistant's streams. */
export function aiMessageHandler(
  text: string,
): EitherResult<{ result: Answer; isFinished: boolean }> {
  const json = jsonParse(text);
  if (json.isErr()) return err({ code: json.value.code, reason: unreadable });
  const answer = answerFrame.safeParse(json.value).data;
  if (answer) return ok({ result: answer, isFinished: answer.data?.finished === true });
  // Both fields fall back to undefined, so any plain object passes, while `null` or a number does
  // not.
  const failure = failureFrame.safeParse(json.value).data;
  if (!failure) return err({ code: GlobalErrCode.JSON_PARSE_SYNTAX_ERROR, reason: unreadable });
  const { code = 'unknown', message } = failure;
  return err({ code: `ai:${code}`, reason: 'ai/message error', message });
}
