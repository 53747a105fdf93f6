import { parseArgs } from 'node:util';
import { startDevService } from './index.ts';

const { values } = parseArgs({
  options: {
    port: { type: 'string' },
    data: { type: 'string' },
    mails: { type: 'string' },
  },
});

const service = await startDevService({
  port: values.port === undefined ? undefined : Number(values.port),
  dataDirectory: values.data,
  mails: values.mails === undefined ? undefined : Number(values.mails),
});
console.log(JSON.stringify({ url: service.url, certificateFile: service.certificateFile }));

for (const signal of ['SIGTERM', 'SIGINT'] as const) {
  process.once(signal, () => void service.stop().then(() => process.exit(0)));
}
