import {
  readAccountPath,
  readSingleParameter,
  TabConfig,
  writeAccountPath,
  writeQuery,
} from '#web/service/tabs/index.ts';

export type TransferStationTabProps = { accountId?: string };
export type TransferStationTabState = { folderId?: string };

/** An account's large attachments. The drive tab shows those of the default account only. */
export const transferStationTabConfig = new TabConfig<
  TransferStationTabProps,
  TransferStationTabState
>('file-transfer-station', {
  serialize: ({ accountId }, { folderId }) => ({
    pathname: writeAccountPath(accountId),
    search: writeQuery(folderId ? { folderId } : {}),
  }),
  resolveProps: ({ pathname }) => ({ accountId: readAccountPath(pathname).accountId }),
  deserializeState: ({ search }) => ({ folderId: readSingleParameter(search, 'folderId') }),
  generateKey: ({ accountId }) => accountId ?? 'main',
  canClose: true,
});

export function openStandaloneFileTransferStationTab(props: TransferStationTabProps = {}): void {
  transferStationTabConfig.openTab({ props }).focus();
}
