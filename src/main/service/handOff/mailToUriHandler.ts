/*
 * Parses a mailto link and passes its parts to composeMail as a new mail. Parsing comes first, so
 * a link that cannot be parsed opens no mail and yields an error result instead of an exception.
 * Attachments named by the link are passed on as names; no file is read here.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { type MailBox, parseMailToUri } from 'corvane-spec';
import { convertPlainTextToHtml, mailBoxesToPeople } from 'corvane-utils';
import type { ComposeMailParams } from '#common/bridge/app.ts';

/** Turns mailto links into new mails. */
export function createMailToUriHandler({
  composeMail,
}: {
  composeMail: (mail: ComposeMailParams) => void;
}): (uri: string) => EitherResult<undefined> {
  return (uri) => {
    try {
      const { to, cc, bcc, subject, body, fileNames } = parseMailToUri(uri);
      composeMail({
        to: toRecipients(to),
        cc: toRecipients(cc),
        bcc: toRecipients(bcc),
        subject,
        // Any website can write such a link: its text stays text.
        body: body ? { content: convertPlainTextToHtml(body), contentType: 'html' } : undefined,
        missingFileNames: fileNames,
      });
      return ok();
    } catch (cause) {
      return err({
        code: GlobalErrCode.INVALID_URL,
        reason: 'failed to handle mailto URI',
        cause,
      });
    }
  };
}

/**
 * An empty list becomes undefined, so a link without, say, a cc leaves that field unset.
 */
function toRecipients(mailBoxes: readonly MailBox[]): ComposeMailParams['to'] {
  return mailBoxes.length > 0 ? mailBoxesToPeople(mailBoxes) : undefined;
}
