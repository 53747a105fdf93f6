/*
 * Keeps the list of PST mailboxes in an observable and matches a set of SDKs to it. A reload runs
 * at creation and again on either bridge event. It adjusts the SDKs first and publishes the list
 * last, so a subscriber isn't told of a readable mailbox before its SDK was set up.
 */
import { createPstMailboxSDKManager } from 'corvane-core-sdk/pst';
import { observable, VersionMutex } from 'corvane-utils';
import { createContext } from 'react';
import { callBridge } from '#common/bridge/callBridge.ts';
import { isPstMailboxReadable } from '#common/bridge/pstMailbox.ts';
import type { PstMailboxes, PstMailboxList } from '#web/hooks/index.ts';
import { norvo } from '../../norvo.ts';
import { createPstDataSourceAdapter, createPstRequestClientProxy } from './bridgeAdapters.ts';

/** Imported mailboxes belong to the window, so the feature sets of all accounts share them. */
export const PstMailboxesContext = createContext<PstMailboxes | undefined>(undefined);

/** Follows the list of imported mailboxes, and keeps an SDK for each one that can be read. */
export function createPstMailboxes(): PstMailboxes & { dispose(): void } {
  const management = createPstDataSourceAdapter(norvo.pstDataSource);
  const sdks = createPstMailboxSDKManager(createPstRequestClientProxy());
  const mailboxes = observable<PstMailboxList>(undefined);
  const version = new VersionMutex();

  async function reload(): Promise<void> {
    // Reloads can overlap. Each takes a new ticket that expires the earlier ones, so an older list
    // arriving late is dropped.
    const ticket = version.update();
    const list = await callBridge(norvo.pstDataSource.getMailboxList());
    if (ticket.isExpired()) return;
    // A failed load leaves the SDKs alone, but its error is still published.
    if (list.isOk()) {
      const ids = list.value.flatMap(({ id, status }) => (isPstMailboxReadable(status) ? id : []));
      // With SDKs for a and b, and b and c readable, a is released, then `initSDK` runs for b and
      // c.
      for (const id of sdks.getMailboxList()) if (!ids.includes(id)) sdks.releaseSDK(id);
      for (const id of ids) sdks.initSDK(id);
    }
    mailboxes.setValue(list);
  }

  const subscriptions = [
    management.on('pstMailboxStatusChanged', reload),
    management.on('pstMailboxNameUpdated', reload),
  ];
  void reload();

  return {
    imported: { mailboxes, reload, getPstMailSDK: sdks.getPstMailSDK },
    management,
    dispose() {
      // Expires a reload still in flight, which would otherwise create SDKs and publish a list
      // after disposal.
      version.update();
      for (const unsubscribe of subscriptions) unsubscribe();
    },
  };
}
