// Run as a child process: pages through the inbox of a stored login and prints a dot for each page.
import { sampleEmail, startTestRuntime, unwrap } from 'corvane-testing/node';
import { getAccountInstance } from '../../accountInstance/index.ts';

const { service, userRootPath } = JSON.parse(process.argv[2] ?? '');
const runtime = await startTestRuntime(service, { userRootPath });
await runtime.restoreAccounts([sampleEmail]);
const { mailClient } = unwrap(await getAccountInstance(runtime.accounts, sampleEmail));
while (unwrap(await mailClient.loadMoreFolder('2')).hasMore) process.stdout.write('.');
