/*
 * Provokes failures during sign-in and checks that the user is shown a fitting sentence with its
 * error code. `begin` opens an attempt and returns the login page with the service's view, then
 * `response` or `chooseClara` ends that view, and `seeError` reads the alert. The attempts of the
 * first test run in one application, so each also shows that the failure before it left signing in
 * possible.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { servicePage, setUpTestDesktop, signIn } from './support/desktop.ts';
import type { Application } from './support/startApplication.ts';

const desktop = setUpTestDesktop();

async function begin(application: Application): Promise<{ page: Page; view: Page }> {
  const page = await application.page('loginV2');
  // As impatient people do; the second click must not meet a button that takes the first back.
  await page.getByRole('button', { name: 'Continue' }).dblclick();
  return { page, view: await servicePage(page) };
}

async function seeError(page: Page, sentence: string, code: string): Promise<void> {
  // Filtering by the sentence keeps an alert with another message from counting. The code is then
  // looked for in that same alert.
  const alert = page.getByRole('alert').filter({ hasText: sentence });
  await alert.waitFor();
  expect(await alert.innerText()).toContain(code);
}

/** Ends the service's page as a response does. */
function response(view: Page, { code = 'c0de', state }: { code?: string; state?: string }) {
  // The state is taken from the view's current address unless the caller gives one, so by default
  // the response belongs to the running attempt.
  const requested = new URL(view.url());
  const query = new URLSearchParams({
    code,
    state: state ?? requested.searchParams.get('state') ?? '',
  });
  // The address is passed as an argument because the callback runs in the page, where the test's
  // variables don't exist.
  return view.evaluate((address) => {
    location.href = address;
  }, `${requested.origin}/oauth2/v2.0/signedIn.html?${query}`);
}

const chooseClara = (view: Page) => view.getByRole('button', { name: 'Clara Whitfield' }).click();

it('refuses responses of others, old ones and those that are none, each with its sentence', async () => {
  const { control } = desktop.service;
  const application = desktop.start();

  const mismatch = await begin(application);
  await response(mismatch.view, { state: 'another' });
  await seeError(mismatch.page, 'belonged to another attempt', 'AUTH_STATE_MISMATCH');

  control.failNext({ request: '/oauth2/v2.0/token.json', failure: 'blockPage' });
  const html = await begin(application);
  await chooseClara(html.view);
  await seeError(html.page, "didn't accept", 'AUTH_AUTHCODE_GET_ACCESSTOKEN_FAILED');

  control.failNext({
    request: '/oauth2/ajax/GetAccountInfoForClient.json',
    failure: { body: { status: 0 } },
  });
  const nameless = await begin(application);
  // Keeps the code of this attempt, which fails only when the account's details are fetched. By
  // then the code has been used.
  const used = nameless.view.waitForRequest((request) => request.url().includes('code='));
  await chooseClara(nameless.view);
  const failedPage = await application.page('login');
  await seeError(
    failedPage,
    "account's details couldn't be fetched",
    'LOGIN_GET_ACCOUNT_INFO_FAILED',
  );
  await failedPage.getByRole('button', { name: 'Back to signing in' }).click();

  const code = new URL((await used).url()).searchParams.get('code') ?? '';
  const replay = await begin(application);
  // The old code travels with the new attempt's state, so the state matches and the code alone is
  // refused.
  await response(replay.view, { code });
  await seeError(replay.page, "didn't accept", 'AUTH_AUTHCODE_GET_ACCESSTOKEN_FAILED');
  // After all these refusals, an ordinary sign-in must still succeed.
  await signIn(application);
});

it('waits for a service that never responds only as long as the user does', async () => {
  const application = desktop.start();
  const page = await application.page('loginV2');
  await page.getByLabel('Email address').fill('clara');
  await page.keyboard.press('Enter');
  await page.getByRole('alert').getByText('Type your whole email address').waitFor();

  // The response would take a whole minute, so it is Escape that has to bring the form back.
  desktop.service.control.delay({ request: '/autoDiscover', milliseconds: 60_000 });
  await page.getByLabel('Email address').fill('clara.whitfield@northmere.example');
  await page.keyboard.press('Enter');
  await page.getByText('Looking for your mail service').waitFor();
  await page.keyboard.press('Escape');
  await expect.poll(() => page.getByLabel('Email address').isVisible()).toBe(true);
  await page.keyboard.press('Enter');
  // Only the start of the code is given, which is enough because `seeError` checks with
  // `toContain`.
  await seeError(page, "can't be reached", 'REQUEST_');
});
