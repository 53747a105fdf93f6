/*
 * Tests automatic tagging through client requests against a running test service. One test changes
 * the criteria for important mail and checks whether newly received mail is tagged. The other
 * checks that a smart tag picks up existing mail only after smart tags have been switched on.
 */
import { startTestClient, unwrap } from 'corvane-testing/node';
import { expect, it, onTestFinished } from 'vitest';

it('tags incoming mail as important by the settings for it', async () => {
  const { client, service, email, stop } = await startTestClient();
  onTestFinished(stop);
  // Starts from all criteria off, so each call tests just the ones it names and nothing carries
  // over from the previous call.
  const save = (changes: object) =>
    client.request('UpdateImportantMailInfo', {
      info: {
        enabled: true,
        fromVipContacts: false,
        fromManager: false,
        onlyToMe: false,
        highPriority: false,
        ...changes,
      },
    });
  const receive = async (subject: string, sender: string) => {
    // The query asks for the tag and the subject together. Each call uses its own subject, so the
    // count is 1 if this mail was tagged and 0 if not.
    service.control.receiveMail({ email, subject, from: { email: sender } });
    const query = JSON.stringify({ folderId: '2', tagId: '11', keyword: subject });
    const page = await client.request('MailQueryMailList', { query, offset: 0, length: 10 });
    return unwrap(page).dataList.length;
  };
  const { users } = unwrap(await client.request('DirectoryGetPeopleByEmails', { emails: [email] }));
  const manager = users?.[0]?.managerInfo?.email ?? '';
  await save({ fromManager: true });
  // The same setting is tried with a stranger and with the manager, which shows that the sender
  // makes the difference.
  expect([await receive('Ab1', 'x@y.example'), await receive('Ab2', manager)]).toEqual([0, 1]);
  await save({ onlyToMe: true });
  expect(await receive('Ab3', 'x@y.example')).toBe(1);
  // The criterion still fits this mail, so the 0 proves that enabled overrides it.
  await save({ onlyToMe: true, enabled: false });
  expect(await receive('Ab4', 'x@y.example')).toBe(0);
});

it('applies a smart tag to matching mail once smart tags are switched on', async () => {
  const { client, stop } = await startTestClient();
  onTestFinished(stop);
  const create = async (name: string) => {
    const fields = { name, ai: true, aiDescription: 'Invoices', sampleEmails: '' };
    return unwrap(await client.request('NavigateCreateTag', fields)).tag;
  };
  // Both tags have the same description, so only the request between them can explain the
  // different totals.
  expect((await create('Too early')).total).toBe(0);
  unwrap(await client.request('NavigateInitSystemTags', { tags: [] }));
  expect((await create('Bills')).total).toBeGreaterThan(0);
});
