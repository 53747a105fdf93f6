import { SseErrorCode } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import { jsonParse } from 'corvane-spec';
import type { ParseKeys, TFunction } from 'i18next';
import * as z from 'zod/mini';

const EmptyAnswerCode = 'ai:empty-answer';
export const DeclinedCode = 'ai:declined';

const errorBody = z.object({ message: z.optional(z.string()) });

/** The service explains a refusal in its language; a gateway on the way may send anything. */
export function toAssistantHttpError(response: {
  status: number;
  responseText: string;
}): BasicError {
  const { status, responseText } = response;
  const json = jsonParse(responseText);
  const message = json.isOk() ? errorBody.safeParse(json.value).data?.message : undefined;
  return {
    code: `http:${status}`,
    httpStatus: status,
    reason: 'The assistant rejected the request.',
    message,
  };
}

const texts = new Map<string, ParseKeys>([
  [SseErrorCode.Connection, 'ai.failed.interrupted'],
  [SseErrorCode.ClosedEarly, 'ai.failed.interrupted'],
  [EmptyAnswerCode, 'ai.failed.empty'],
  [DeclinedCode, 'ai.failed.declined'],
  ['http:401', 'ai.failed.signedOut'],
  ['http:429', 'ai.failed.tooManyRequests'],
]);

/** What to tell the user. A failure that the text fully explains has no code. */
export function describeAssistantError(
  { code, message }: BasicError,
  t: TFunction,
): { text: string; code?: string } {
  const key = texts.get(code);
  if (key) return { text: t(key) };
  return { text: message || t('ai.failed'), code };
}
