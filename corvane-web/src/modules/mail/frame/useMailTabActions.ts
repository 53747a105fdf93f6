/*
 * Turns user actions in the mail tab into updates of its route state. Navigation, filter, sort and
 * opening or closing an item push a state, while moving on from a vanished item replaces the
 * current one. Updates are functions of the latest state, so the callbacks needn't be rebuilt when
 * it changes.
 */
import { MailListFilterMode } from 'corvane-interface';
import { useMemo } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import type { TabViewProps } from '#web/service/tabs/index.ts';
import type { SortValue } from '../list/sortOptions.ts';
import {
  decodeDetailIdPath,
  encodeDetailIdPath,
  encodeNavDataToPath,
  type MailDetailPath,
  type MailNavData,
  type MailTabState,
} from '../routes/index.ts';

/**
 * An item that can't be encoded becomes undefined, which leaves no item open.
 */
function encodeItem(item: MailDetailPath): string | undefined {
  const path = encodeDetailIdPath(item);
  return path.isOk() ? path.value : undefined;
}

/** Everything that changes the mail tab's route. The functions keep their identity. */
export function useMailTabActions(
  pushState: TabViewProps<object, MailTabState>['pushState'],
  replaceState: TabViewProps<object, MailTabState>['replaceState'],
) {
  const defaultAccountId = useCoreSDK().accountId;
  return useMemo(() => {
    const change = (changes: Partial<MailTabState>) =>
      pushState((state) => ({ ...state, ...changes }));
    return {
      handleNavItemClick(target: MailNavData) {
        const path = encodeNavDataToPath(target);
        if (path.isErr()) return;
        // The default account is stored as undefined, as is the account of a target with a
        // mailboxType. The comparison below relies on this single form.
        const isOtherAccount = !target.mailboxType && target.accountId !== defaultAccountId;
        const accountId = isOtherAccount ? target.accountId : undefined;
        // Clicking the current folder keeps the state and its open mail. Another target starts a
        // fresh state, which drops detailInfo and the sort order.
        pushState((state) =>
          state.navInfo === path.value && state.accountId === accountId
            ? state
            : { navInfo: path.value, mailListFilterMode: MailListFilterMode.ALL, accountId },
        );
      },
      handleOpenItem: (item: MailDetailPath) => change({ detailInfo: encodeItem(item) }),
      handleMoveOn: (leftId: string, next: MailDetailPath | undefined) =>
        // There is no way back to an item that has left the list.
        replaceState((state) => {
          const open = state.detailInfo && decodeDetailIdPath(state.detailInfo);
          // Acts only if the item that left is the open one; otherwise the user's current mail
          // would be swapped for another.
          if (!open || open.isErr() || open.value.id !== leftId) return state;
          return { ...state, detailInfo: next && encodeItem(next) };
        }),
      handleCloseItem: () => change({ detailInfo: undefined }),
      handleFilterModeChange: (mailListFilterMode: MailListFilterMode) =>
        change({ mailListFilterMode, detailInfo: undefined }),
      handleSortValueChange: (sort: SortValue | undefined) =>
        change({ sortByValue: sort?.sortByValue, sortOrderValue: sort?.sortOrderValue }),
    };
  }, [pushState, replaceState, defaultAccountId]);
}
