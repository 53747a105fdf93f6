import { sampleEmail, type TestBackend } from 'corvane-testing/browser';

/** The service's own rows for a query, as another client sees them. */
export async function listOnService(backend: TestBackend, query: object) {
  const page = await backend.requestAs(sampleEmail, 'MailQueryMailList', {
    query: JSON.stringify(query),
    offset: 0,
    length: 100,
  });
  return page.dataList ?? [];
}

/** Delivers mails from one sender, and returns their rows. */
export async function receiveMails(
  backend: TestBackend,
  { count = 1, folderId = '2', from = 'offers@deals.example' } = {},
) {
  const subject = `Offer ${crypto.randomUUID()}`;
  for (let sent = 0; sent < count; sent++) {
    const mail = { email: sampleEmail, from: { email: from }, subject, folderId };
    await backend.control.receiveMail(mail);
  }
  const findIn = async (id: string) =>
    (await listOnService(backend, { folderId: id })).filter((row) => row.subject === subject);
  return { rows: await findIn(folderId), findIn };
}
