/*
 * Turns the text of the translation service into typed frames or coded errors. The same parser
 * serves the messages of the stream and the body of a rejected HTTP request, since a gateway error
 * has one shape in both. Text that is not JSON and JSON of an unfamiliar shape get different
 * codes, and the message handler relies on that difference to end or continue the stream.
 */
import { type BasicError, type EitherResult, err, ok } from 'corvane-err-utils';
import { jsonParse } from 'corvane-spec';
import * as z from 'zod/mini';

export const MAIL_TRANSLATE_INVALID_FRAME_CODE = 'mailTranslate:invalid-frame';

export type MailTranslateFrame =
  | { kind: 'segment'; segmentId: string; translatedHtml: string }
  | { kind: 'completed'; errorCode?: string }
  | { kind: 'gatewayError'; detailErrorCode: string; message?: string };

const segmentFrame = z.object({
  segment: z.object({ segmentId: z.string(), translatedHtml: z.string() }),
});
const completedFrame = z.object({
  completed: z.object({ error: z.nullish(z.object({ code: z.optional(z.string()) })) }),
});
const gatewayErrorFrame = z.object({
  detailErrorCode: z.string(),
  message: z.optional(z.string()),
});

export function parseMailTranslateFrame(text: string): EitherResult<MailTranslateFrame> {
  const json = jsonParse(text);
  if (json.isErr()) {
    return err({
      code: MAIL_TRANSLATE_INVALID_FRAME_CODE,
      reason: 'Failed to parse mail translate frame',
      message: json.value.reason,
    });
  }
  // The shapes are tried in order and the first match wins. `z.object` drops unknown keys, so
  // spreading the parsed data cannot replace `kind`.
  const segment = segmentFrame.safeParse(json.value).data?.segment;
  if (segment) return ok({ kind: 'segment', ...segment });
  const completed = completedFrame.safeParse(json.value).data?.completed;
  // `error` may be null or missing, and its code may be missing too; each case leaves `errorCode`
  // undefined.
  if (completed) return ok({ kind: 'completed', errorCode: completed.error?.code });
  const gatewayError = gatewayErrorFrame.safeParse(json.value).data;
  if (gatewayError) return ok({ kind: 'gatewayError', ...gatewayError });
  return err({ code: 'mailTranslate:unknown-frame', reason: 'Unrecognized mail translate frame' });
}

export function resolveMailTranslateHttpError(response: {
  status: number;
  responseText: string;
}): BasicError {
  const reason = 'Mail translate request rejected';
  const frame = parseMailTranslateFrame(response.responseText);
  // Only a gateway error says more than the status does. A 502 with an HTML page fails to parse
  // and becomes `http:502`.
  return frame.isOk() && frame.value.kind === 'gatewayError'
    ? { code: `rpc:${frame.value.detailErrorCode}`, reason, message: frame.value.message }
    : { code: `http:${response.status}`, reason };
}
