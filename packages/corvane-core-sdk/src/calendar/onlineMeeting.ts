import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { onlineMeetingMetaKey } from 'corvane-interface';
import type { OnlineMeetingMeta } from 'corvane-request-routes';
import { jsonParse } from 'corvane-spec';
import * as z from 'zod/mini';

const metaSchema = z.object({
  provider: z.string().check(z.minLength(1)),
  meetingId: z.string().check(z.minLength(1)),
  operatorEmail: z.optional(z.string()),
});

export function isOnlineMeetingMeta(value: unknown): value is OnlineMeetingMeta {
  return metaSchema.safeParse(value).success;
}

/** Returns undefined for an event without an online meeting. */
export function readCalendarOnlineMeeting(event: {
  [onlineMeetingMetaKey]?: unknown;
  newExtend?: Readonly<Record<string, string>>;
}): EitherResult<OnlineMeetingMeta> | undefined {
  if (Object.hasOwn(event, onlineMeetingMetaKey)) return checkMeta(event[onlineMeetingMetaKey]);
  const text = event.newExtend?.[onlineMeetingMetaKey];
  if (!text) return undefined;
  const parsed = jsonParse(text);
  return parsed.isErr() ? parsed : checkMeta(parsed.value);
}

function checkMeta(candidate: unknown): EitherResult<OnlineMeetingMeta> | undefined {
  if (candidate === null || candidate === undefined) return undefined;
  if (isOnlineMeetingMeta(candidate)) return ok(candidate);
  return err({
    code: GlobalErrCode.CALENDAR_ONLINE_MEETING_INVALID_META,
    reason: 'The saved online meeting meta is invalid.',
  });
}
