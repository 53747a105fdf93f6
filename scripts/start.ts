// Starts the built client with a mail service on this machine and a sample mailbox.
import { existsSync } from 'node:fs';
import { buildApplication, builtApplication } from './buildApplication.ts';
import { isServiceRunning, runClient } from './runClient.ts';

// A second start only hands its arguments to the running client, whose files must stay in place.
const isSecondStart = existsSync(builtApplication()) && (await isServiceRunning());
if (!isSecondStart) await buildApplication('local');
await runClient([builtApplication()]);
