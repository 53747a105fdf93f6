import { connectTestBackend, sampleEmail as email } from 'corvane-testing/browser';
import { findAccessibilityFaults } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { button, menuItem, openMail } from '../testing/openMail.tsx';

const path = '/rpc/v2/sse/mailSummary/conversationDigest';
const region = page.getByRole('region', { name: 'Summary' });
const announced = () => region.getByRole('status').query()?.textContent;
const subject = 'August figures';
const features = { enableAIMailSummaryFromOrg: true };

async function summarise() {
  await button('More').first().click();
  await menuItem('Summarise').click();
}

it('shows the summary and the tasks of a mail, and announces them once they are complete', async () => {
  await openMail(subject, { features });
  await summarise();
  await expect.element(region.getByText(/Send Mei your comment.*due Thursday/)).toBeVisible();
  await expect.poll(announced).toMatch(/^August was.*Send Mei/s);
  expect(await findAccessibilityFaults(region.element())).toEqual([]);

  await button('Collapse the summary').click();
  expect(region.getByRole('heading', { name: 'To do' }).query()).toBeNull();
  await region.getByRole('button', { name: 'Close' }).click();
  await expect.element(region).not.toBeInTheDocument();
});

it('ends the request when another mail opens, and shows nothing of the first there', async () => {
  const { backend, openNext } = await openMail(subject, { features });
  await backend.control.planAnswer({ email, fault: 'stall' });
  await summarise();
  await expect.element(region.getByText(/August/).first()).toBeVisible();
  expect(await backend.control.countRunningAnswers({})).toBe(1);
  await openNext('Offer for the new spreader');
  await expect.element(region).not.toBeInTheDocument();
  await expect.poll(() => backend.control.countRunningAnswers({})).toBe(0);
});

it('stops at once, and keeps what has arrived', async () => {
  const { backend } = await openMail(subject, { features });
  await backend.control.planAnswer({ email, fault: 'stall' });
  await summarise();
  await expect.element(region.getByText(/August/).first()).toBeVisible();
  await region.getByRole('button', { name: 'Stop' }).click();
  expect(region.getByRole('button', { name: 'Summarise again' }).query()).not.toBeNull();
  await expect.poll(() => backend.control.countRunningAnswers({})).toBe(0);
  expect(region.element().textContent).toContain('August');
});

it('shows what the assistant noted about a mail', async () => {
  await openMail('Change of schedule', { features });
  const notes = page.getByRole('list', { name: 'Noted by the assistant' });
  await expect.element(notes).toHaveTextContent('QuestionUrgent');
});

it('says that there is nothing to summarise only when the assistant has', async () => {
  const { backend } = await openMail(subject, { features });
  await backend.control.hold({ request: path });
  await summarise();
  await region.getByRole('button', { name: 'Stop' }).click();
  await expect.element(button('Summarise again')).toBeVisible();
  expect(region.getByText(/nothing to summarise/).query()).toBeNull();
  await backend.control.release({ request: path });
});

const hostile = '<img src=x onerror=attack()>[link](https://attack.example)';

it.each([
  [
    'a cut stream',
    { content: `{"summary":"${hostile}${hostile}"}`, fault: 'hangUp' },
    /interrupted/,
  ],
  ['an empty answer', { content: '{}' }, /nothing to summarise/],
  ['too many requests', { status: 429 }, /Wait a minute/],
  ['an expired sign-in', { status: 401 }, /sign-in has expired/],
] as const)('explains %s, and tries again', async (_name, failure, text) => {
  const backend = await connectTestBackend();
  if ('status' in failure) await backend.control.failNext({ request: path, failure });
  else await backend.control.planAnswer({ email, ...failure });
  await openMail(subject, { backend, features });
  await summarise();
  await expect.element(region.getByText(text)).toBeVisible();
  if ('fault' in failure) expect(region.element().textContent).toContain('<img src=x');
  expect(region.element().querySelector('img, a')).toBeNull();
  await button('Summarise again').click();
  await expect.element(region.getByText(/19,870 containers/).first()).toBeVisible();
  expect(region.getByText(text).query()).toBeNull();
});

it('offers a summary above long mail, unless the user has switched that off', async () => {
  const backend = await connectTestBackend();
  const body = `<p>${'The harbour was quiet today. '.repeat(60)}</p>`;
  const from = { name: 'Ann Hollin', email: 'ann@hollin.example' };
  await backend.control.receiveMail({ email, from, subject: 'Long day', body });
  const { sdk, openNext } = await openMail('Long day', { backend, features });
  await expect.element(button('Summarise')).toBeVisible();
  await openNext(subject);
  await expect.element(button('Summarise')).not.toBeInTheDocument();
  await sdk.settingsSDK.settingsV2.update({ enableAIMailSummary: false });
  await openNext('Long day');
  await expect.element(page.getByRole('heading', { name: 'Long day' })).toBeVisible();
  expect(button('Summarise').query()).toBeNull();
});

it('leaves no trace where the organisation has no assistant', async () => {
  await openMail('Change of schedule', { features: { enableAIMailSummaryFromOrg: false } });
  await button('More').first().click();
  await expect.element(menuItem('Delete').first()).toBeVisible();
  expect(menuItem('Summarise').query()).toBeNull();
  expect(page.getByText('Urgent').query()).toBeNull();
});
