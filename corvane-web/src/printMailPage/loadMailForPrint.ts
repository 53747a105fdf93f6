import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { IMailData, IUserProfile, RequestClient } from 'corvane-request-routes';
import { watermarkPrintedBody } from '#web/modules/extensions/index.ts';

/**
 * Loads a mail, with the watermark that its sender wants in the text, and with the names that the
 * user's contacts give its people if the server has them.
 */
export async function loadMailForPrint(
  client: RequestClient,
  request: { mailId: string; charset?: string },
  config: { needRequestDisplayNameFromContacts: boolean },
): Promise<EitherResult<IMailData>> {
  const loaded = await client.request('MailLoadMail', request);
  if (loaded.isErr()) return loaded;
  const { data } = loaded.value;
  if (!data)
    return err({ code: GlobalErrCode.MAIL_NOT_FOUND_IN_DB, reason: `No mail ${request.mailId}` });
  const mail = { ...data, body: await watermarkPrintedBody(client, data) };
  if (!config.needRequestDisplayNameFromContacts) return ok(mail);

  async function rename(person: IUserProfile): Promise<IUserProfile> {
    const info = await client.request('GetDisplayInfoByEmail', { email: person.email });
    return {
      ...person,
      displayName: (info.isOk() && info.value.displayName) || person.displayName,
    };
  }
  const renameAll = (people: IUserProfile[] = []) => Promise.all(people.map(rename));
  const [from, to, cc, bcc] = await Promise.all([
    rename(mail.from),
    renameAll(mail.to),
    renameAll(mail.cc),
    renameAll(mail.bcc),
  ]);
  return ok({ ...mail, from, to, cc, bcc });
}
