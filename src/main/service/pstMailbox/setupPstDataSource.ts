/*
 * Connects the mailbox service with the bridge that pages call. Requests go from a bridge handler
 * to the service and return as serialized results, while the service's own events go out through
 * `send`. The caller gets the bridge together with `recover` and `dispose`.
 */
import { type EitherResult, ok, serializeResult } from 'corvane-err-utils';
import { BridgeFragment } from 'desktop-bridge';
import type { PstDataSourceContract, PstFileChoice } from '#common/bridge/pstMailbox.ts';
import type { LocalStores } from '../storage/index.ts';
import type { PstDataSource } from './createPstDataSource.ts';
import { createPstMailboxService } from './createPstMailboxService.ts';
import type { TrackImport } from './importPSTService.ts';

/** Creates the service that owns imported mailboxes, and the fragment through which pages use it. */
export function setupPstDataSource({
  selectFile,
  ...dependencies
}: {
  stores: LocalStores;
  pstDataSource: PstDataSource;
  selectFile(): Promise<EitherResult<PstFileChoice | undefined>>;
  homepageLoaded(): Promise<void>;
  trackImport: TrackImport;
}) {
  const service = createPstMailboxService({
    ...dependencies,
    // The service and the bridge need each other, so the bridge is looked up only when something
    // is sent. Sending while the service is still being created would throw, as the constant has
    // no value yet.
    send: (name, ...args) => pstDataSourceBridge.send(name, ...args),
  });
  const pstDataSourceBridge: BridgeFragment<PstDataSourceContract> = new BridgeFragment(
    'pstDataSource',
    {
      getMailboxList: async () => serializeResult(await service.getMailboxList()),
      selectPSTFile: async () => serializeResult(await selectFile()),
      importMailboxFromPST: async (_event, request) =>
        serializeResult(await service.importMailboxFromPST(request)),
      // Answers ok once the cancellation has been awaited, whether or not an import was running.
      async cancelImportMailboxFromPST(_event, { accountId }) {
        await service.cancelImport(accountId);
        return serializeResult(ok());
      },
      removeMailbox: async (_event, { accountId }) =>
        serializeResult(await service.removeMailbox(accountId)),
      updateMailboxDisplayName: async (_event, { accountId, name }) =>
        serializeResult(await service.rename(accountId, name)),
    },
  );
  return { pstDataSourceBridge, recover: service.recover, dispose: service.dispose };
}
