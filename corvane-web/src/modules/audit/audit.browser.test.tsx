/*
 * Drives the approval list and its detail view in a whole main window against a test backend. Each
 * test renders its own window at `/mail-audit` and acts through roles and visible texts. What the
 * backend has delivered is compared with what the list shows, so a decision has to take effect in
 * both.
 */
import { colleagueEmail } from 'corvane-testing/browser';
import { findAccessibilityFaults, renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { findReceived, poll } from '#web/modules/compose/testing/composeWindow.ts';
import { auditTabs } from './index.ts';

// The views are loaded before the first test, so their import does not use up the waiting time of
// an assertion.
await Promise.all(auditTabs.map(({ preload }) => preload()));

const subject = 'Home addresses of the night shift';
/**
 * A row's accessible name is made up of its cells, so a part such as the subject has to be enough.
 */
const row = (name: string) => page.getByRole('row', { name, exact: false });
const footer = (name: string) => page.getByRole('toolbar').getByRole('button', { name });
const confirm = (name: string) => page.getByRole('dialog').getByRole('button', { name }).click();

it('delivers an approved mail with its file, and lists the decision', async () => {
  const { backend, tabController } = await renderMainWindow({ url: '/mail-audit' });
  await expect.element(footer('Approve')).toBeDisabled();
  expect(await findAccessibilityFaults('[aria-label="Mail approval"]')).toEqual([]);
  // Nothing may arrive before the approval; otherwise the delivery check further down would prove
  // nothing.
  expect(await findReceived(backend, subject)).toEqual([]);

  await row(subject).getByRole('button', { name: 'Approve' }).click();
  const question = page.getByRole('dialog', { name: `Approve the mail “${subject}”?` });
  await expect.element(question).toBeVisible();
  await confirm('Approve');
  await expect.element(row(subject)).not.toBeInTheDocument();
  // The approved row takes the focused button with it, so the focus has to land on the same button
  // of another mail.
  await expect.element(row('Berth fees').getByRole('button', { name: 'Approve' })).toHaveFocus();
  // A click on a row opens its mail, but one on its Approve button must leave the list's tab
  // focused.
  expect(tabController.focusedTabKey).toMatch(/^mail-audit:/);
  await poll(() => findReceived(backend, subject)).toMatchObject([
    { to: [{ email: colleagueEmail }], attachList: [{ fileName: 'Night shift.csv' }] },
  ]);

  await page.getByText('Reviewed', { exact: true }).click();
  await expect.element(row(subject).getByText('Approved')).toBeVisible();
  await row(subject).getByRole('checkbox').click();
  await footer('Delete').click();
  await confirm('Delete');
  await expect.element(row(subject)).not.toBeInTheDocument();
});

it('rejects all selected mails, and keeps them after a failure', async () => {
  const { backend } = await renderMainWindow({ url: '/mail-audit' });
  await page.getByRole('checkbox', { name: 'Select all' }).click();
  const failure = { status: 400 };
  // Makes the next review request fail, and the second attempt goes through.
  await backend.control.failNext({ request: 'MailOperateMailAuditItems', failure });
  await footer('Reject').click();
  await confirm('Reject');
  await expect.element(page.getByText(/couldn't be reviewed/)).toBeVisible();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  // Nothing is selected again here, so this click also proves that the selection has outlived the
  // failure.
  await footer('Reject').click();
  await confirm('Reject');
  await expect.element(page.getByText(/No mail is waiting/)).toBeVisible();
  // An empty list is drawn without its footer, so the button is gone rather than disabled.
  expect(footer('Reject').query()).toBeNull();
  expect(await findReceived(backend, subject)).toEqual([]);
});

it('opens a held mail, and previews its attachment', async () => {
  await renderMainWindow({ url: '/mail-audit' });
  await row(subject).getByText('Mei Tanaka').click();
  await expect.element(page.getByRole('heading', { name: subject })).toBeVisible();
  const bodyText = () => document.querySelector('iframe')?.contentDocument?.body?.textContent;
  await poll(bodyText).toContain('taxi service');
  // The inexact text also matches the subject, which ends in “night shift”; the last match is the
  // attachment.
  await page.getByText('Night shift', { exact: false }).last().click();
  await poll(() => page.getByRole('dialog').query()?.querySelector('iframe')).toBeTruthy();
});
