import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { MailItemType } from 'corvane-interface';
import { jsonParse } from 'corvane-spec';
import { decodeURLB64, encodeURLB64 } from '#web/utils/index.ts';

/** The item that is open in the mail tab's reading pane. */
export interface MailDetailPath {
  id: string;
  type: MailItemType;
  /** The mail to scroll to inside a conversation. */
  locateMailId?: string;
  isDraftMail?: boolean;
  /** Set for an item of an imported mailbox. */
  accountId?: string;
}

export function encodeDetailIdPath(detail: MailDetailPath): EitherResult<string> {
  return encodeURLB64(JSON.stringify(detail));
}

/** The fields are not validated: a URL can hold any JSON. */
export function decodeDetailIdPath(path: string): EitherResult<Partial<MailDetailPath>> {
  const text = decodeURLB64(path);
  if (text.isErr()) return text;
  const json = jsonParse(text.value);
  if (json.isErr() || json.value === null) {
    return err({
      code: GlobalErrCode.MAIL_GET_DETAIL_INFO_FROM_PATH_ERROR,
      reason: `get detail info from path error, decode from b64 error: ${path}`,
    });
  }
  return ok(typeof json.value === 'object' ? json.value : {});
}
