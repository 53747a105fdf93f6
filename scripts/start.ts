// Starts the built client with a mail service on this machine and a sample mailbox. With
// CORVANE_EDITION=standard it uses the mail service of that edition instead.
import { existsSync } from 'node:fs';
import { buildApplication, builtApplication, getApplicationArguments } from './buildApplication.ts';
import { isServiceRunning, runClient, runClientWithService } from './runClient.ts';

const edition = process.env.CORVANE_EDITION ?? 'local';
if (edition === 'local') {
  // A second start only hands its arguments to the running client, whose files must stay in place.
  const isSecondStart = existsSync(builtApplication()) && (await isServiceRunning());
  if (!isSecondStart) await buildApplication(edition);
  await runClientWithService(getApplicationArguments());
} else {
  await buildApplication(edition);
  await runClient(getApplicationArguments());
}
