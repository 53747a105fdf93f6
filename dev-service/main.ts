/*
 * Starts the service with the options of the command line and then prints one line of JSON, from
 * which a calling process learns how to reach it.
 */
import { parseArgs } from 'node:util';
import { startDevService } from './index.ts';

/** Where the edition “local” looks for the service. */
const defaultPort = 18650;

const { values } = parseArgs({
  options: {
    port: { type: 'string' },
    data: { type: 'string' },
    mails: { type: 'string' },
  },
});

const service = await startDevService({
  port: Number(values.port ?? defaultPort),
  dataDirectory: values.data,
  mails: values.mails === undefined ? undefined : Number(values.mails),
});
const { url, certificateFile, controlToken } = service;
console.log(JSON.stringify({ url, certificateFile, controlToken }));

// The process ends only after `stop` has resolved.
for (const signal of ['SIGTERM', 'SIGINT'] as const) {
  process.once(signal, () => void service.stop().then(() => process.exit(0)));
}
