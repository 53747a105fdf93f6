import type { MailListItem, RequestClient } from 'corvane-request-routes';
import { unwrap } from '../common/unwrap.ts';

/** Finds a mail of the service by its exact subject, bypassing the SDK. */
export async function findMailBySubject(
  client: RequestClient,
  subject: string,
): Promise<MailListItem> {
  const query = JSON.stringify({ keyword: subject });
  const { dataList } = unwrap(
    await client.request('MailQueryMailList', { query, offset: 0, length: 100 }),
  );
  const mail = dataList.find((item) => item.subject === subject);
  if (!mail) throw new Error(`There is no mail with the subject "${subject}".`);
  return mail;
}
