import { startTestClient, unwrap } from 'corvane-testing/node';
import { expect, it, onTestFinished } from 'vitest';

it('applies a smart tag to matching mail once smart tags are switched on', async () => {
  const { client, stop } = await startTestClient();
  onTestFinished(stop);
  const create = async (name: string) => {
    const fields = { name, ai: true, aiDescription: 'Invoices', sampleEmails: '' };
    return unwrap(await client.request('NavigateCreateTag', fields)).tag;
  };
  expect((await create('Too early')).total).toBe(0);
  unwrap(await client.request('NavigateInitSystemTags', { tags: [] }));
  expect((await create('Bills')).total).toBeGreaterThan(0);
});
