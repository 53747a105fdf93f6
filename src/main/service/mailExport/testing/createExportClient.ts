/*
 * Calls the mail export page as a client would and deserializes its answers, with defaults that
 * make a complete request.
 */
import { deserializeResult } from 'corvane-err-utils';
import { openPage, sampleEmail, type TestRuntime, unwrap } from 'corvane-testing/node';
import type { MailExportRequest } from '#common/bridge/mailExport.ts';

/** Drives the sample account's exports over the bridge. */
export function createExportClient({ bridge }: TestRuntime, storageDirectory: string) {
  const page = openPage(bridge).mailExport;
  const list = async () => unwrap(deserializeResult(await page.getExportTasks({})));
  // Fields of the request replace the defaults because they are spread last. The result stays
  // wrapped, so a test can also inspect a failure.
  const create = async (request: Partial<MailExportRequest> = {}) =>
    deserializeResult(
      await page.createAndStartExport({
        taskName: 'Archive',
        email: sampleEmail,
        source: { type: 'account' },
        endTimeExclusive: Date.now() + 1,
        storageDirectory,
        ...request,
      }),
    );
  return { page, list, create, latest: async () => (await list()).at(-1) };
}
