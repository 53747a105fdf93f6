import { colleagueEmail, connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { waitFor } from '../../list/testing/renderMailTab.tsx';
import { getRecallDisabled, getRecallResultRows } from '../recall/recallRules.ts';
import { button, renderMail } from '../testing/renderMail.tsx';

const trackedMail = { sample: 'Quay 4 closes', folderId: '1' };
const tableRows = () =>
  [...document.querySelectorAll<HTMLElement>('tbody tr')].map((row) =>
    [...row.children].map((cell) => cell.textContent).join(' '),
  );
const t = (key: string) => key;

it('lists the status of each recipient, for 30 days', async () => {
  const { showWith, countRequests } = await renderMail(trackedMail);
  await waitFor(() => document.body.textContent).toContain('1 of 5 not delivered, 1 read');
  await button('Check delivery').click();
  await waitFor(tableRows).toEqual(
    [
      /Jonas.* Read/,
      /Mei.* Unread/,
      /Petra.* Bounced/,
      /Greta.* Delivered/,
      /Omar.* Delivered/,
    ].map((text) => expect.stringMatching(text)),
  );

  const requests = await countRequests('MailGetEnvMailSendStatus');
  showWith({ timestamp: Date.now() - 31 * 86_400_000 });
  await button('Check delivery').click();
  await waitFor(() => document.body.textContent).toContain('kept for 30 days');
  expect(await countRequests('MailGetEnvMailSendStatus')).toBe(requests);
});

it('lists the members of a mail group, and whether they have read the mail', async () => {
  const backend = await connectTestBackend();
  const mailJsonData = JSON.stringify({
    from: { email: sampleEmail },
    to: [{ email: 'quay4@northmere.example' }, { email: colleagueEmail }],
    subject: 'Shift plan',
    body: '<p>Week 2</p>',
  });
  await backend.requestAs(sampleEmail, 'MailSendMail', { mailJsonData });
  await renderMail({ sample: 'Shift plan', folderId: '1' }, { backend });
  await button('Check delivery').click();
  await waitFor(tableRows).toEqual([
    expect.stringMatching(/quay4.* Delivered/),
    expect.stringMatching(/jonas.* Unread/),
  ]);
  await button('View members').click();
  await waitFor(tableRows).toContainEqual(expect.stringMatching(/Mei.* Unread/));
  expect(tableRows()).toHaveLength(3);
  await button('Recipient').click();
  await waitFor(tableRows).toHaveLength(2);
});

it('recalls a mail after a confirmation, and says who still has it', async () => {
  await renderMail(trackedMail);
  await button('Recall').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Recall' }).click();
  await waitFor(() => document.body.textContent).toMatch(/Recalled from some|couldn't be recalled/);
  await page.getByRole('status').getByRole('button').click();
  await waitFor(tableRows).toContainEqual(expect.stringMatching(/Jonas.*already read/));
  expect(tableRows()).toContainEqual(expect.stringMatching(/Greta.*outside your organisation/));
});

it('calls a mail no longer delivered that was recalled from everyone', async () => {
  const backend = await connectTestBackend();
  const mailJsonData = JSON.stringify({
    from: { email: sampleEmail },
    to: [{ email: colleagueEmail }],
    subject: 'Wrong rota',
    body: '<p>Week 3</p>',
  });
  await backend.requestAs(sampleEmail, 'MailSendMail', { mailJsonData });
  await renderMail({ sample: 'Wrong rota', folderId: '1' }, { backend });
  await waitFor(() => document.body.textContent).toContain('Delivered, 0 of 1 read');
  await button('Recall').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Recall' }).click();
  await waitFor(() => document.body.textContent).toContain('Recalled from all recipients');
  expect(document.body.textContent).not.toContain('Delivered');
});

it.each([
  [{ isRunning: true }, []],
  [{ isRunning: false }, []],
  [{ isRunning: false, status: 'Failed' }, []],
  [{ isRunning: false, status: 'PartialSuccess' }, ['b@x.example']],
] as const)('counts recipients as recalled only after success: %o', (state, recalled) => {
  const user = (email: string) => ({ email, name: '', displayEmail: email, displayName: '' });
  const mail = {
    to: [user('A@x.example'), user('b@x.example')],
    cc: [user('B@x.example'), user('')],
  };
  const failedItem = [{ displayName: '', email: 'a@x.example' }];
  const { successRows } = getRecallResultRows(mail, { ...state, failedItem }, t);
  expect(successRows.map(({ email }) => email)).toEqual(recalled);
});

it.each([
  ['1', 'success', 3, 'mail.tracking.recall.read.tooltip'],
  ['1', 'success', 2, undefined],
  ['1', 'failed', 0, 'mail.tracking.recall.failed.tooltip'],
  ['0', 'success', 3, undefined],
] as const)(
  'with tracking %s, status %s and %i of 3 read, disables recall by %s',
  (tracking, status, read, tooltip) => {
    const clientExtraInfo = { 'x-tervix-mailtrack': { 'foreign-track': tracking } };
    const sendStatusData = { status, read, total: 3 };
    expect(
      getRecallDisabled({ clientExtraInfo, showMailTracking: true, sendStatusData, t }),
    ).toEqual({
      isRecallDisabled: tooltip !== undefined,
      recallDisabledTooltip: tooltip,
    });
  },
);
