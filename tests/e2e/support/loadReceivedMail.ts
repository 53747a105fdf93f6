/*
 * Fetches a mail over a test client of its own, without the application's window: it lists the
 * folder, finds the subject, then loads that mail by its id.
 */
import { connectTestClient, unwrap } from 'corvane-testing/node';
import type { TestDesktop } from './desktop.ts';

/** Loads a new mail of an account's inbox from the service itself. */
export async function loadReceivedMail({ service }: TestDesktop, email: string, subject: string) {
  const { client, dispose } = connectTestClient(service, email);
  try {
    const query = JSON.stringify({ folderId: '2' });
    const { dataList } = unwrap(
      await client.request('MailQueryMailList', { query, offset: 0, length: 20 }),
    );
    // Only the first 20 rows are searched, and the subject must match exactly.
    const mailId = dataList.find((row) => row.subject === subject)?.mailId;
    const { data } = mailId ? unwrap(await client.request('MailLoadMail', { mailId })) : {};
    if (!data) throw new Error(`The inbox of ${email} has no mail "${subject}".`);
    return data;
  } finally {
    dispose();
  }
}
