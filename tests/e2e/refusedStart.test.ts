/*
 * Starts the application with one or two signed-in accounts while the service fails its first
 * requests, and expects it to recover without help. Profiles are seeded first, then the failures
 * are set, and only then does the application start. Recovery means that mail is shown, every
 * account reports “ready” and, unless the service stayed silent, no relevant request is left as
 * failed.
 */
import { colleagueEmail, sampleEmail, seedSignedInProfile } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { setUpTestDesktop } from './support/desktop.ts';
import { inboxRows, waitForMail } from './support/mainWindow.ts';

const desktop = setUpTestDesktop();

/** The page's end of the bridge. */
declare const NorVo: {
  invoke(namespace: string, method: string, args: unknown[]): Promise<unknown>;
};

/** Reports, the check of the connection, the cache of attachments, and what each new mail asks for. */
const hasOtherTurns = /^\/(telemetry|orvik-config|status|v1\/attachment|.*getSignatureExt\.txt)/;

const failures = [{ status: 500 }, { status: 429 }, 'errorCode', 'noResponse'] as const;
/**
 * Four kinds of failure, each with one and with two accounts, give eight cases.
 */
const cases = failures.flatMap((failure) =>
  [[sampleEmail], [sampleEmail, colleagueEmail]].map((accounts) => ({ failure, accounts })),
);

it.each(cases)('comes right by itself when every request fails at first: %j', async (start) => {
  const { failure, accounts } = start;
  const { control } = desktop.service;
  await seedSignedInProfile(desktop.service, desktop.dataRoot, accounts);
  control.reset({});
  // The number of failures grows with the accounts: with two of them, a request that both make can
  // fail once for each.
  control.failEach({ failure, times: accounts.length });

  const page = await desktop.start().page('index');
  await waitForMail(page);
  const listStates = async () => {
    const list = await page.evaluate(() => NorVo.invoke('accountManager', 'getAccountList', []));
    return (list as { value: { status: string }[] }).value.map(({ status }) => status);
  };
  await expect.poll(listStates).toEqual(accounts.map(() => 'ready'));
  // Nobody waits for what is never answered, but it takes its time.
  if (failure === 'noResponse') return;
  // The list is polled until it is empty, so a path that failed has to be asked for again. Paths
  // with a rhythm of their own are left out, or the test would wait for their next turn.
  const listFailed = () => control.listFailed({}).filter((path) => !hasOtherTurns.test(path));
  await expect.poll(listFailed).toEqual([]);

  // After the recovery the application has to be usable as well: a mail opens and can be answered.
  control.reset({});
  await inboxRows(page).first().click();
  await page.getByRole('button', { name: 'Reply', exact: true }).first().click();
  await page.getByRole('textbox', { name: 'Message body' }).waitFor();
});
