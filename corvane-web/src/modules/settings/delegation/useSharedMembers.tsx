/*
 * Lists the delegates of the login email a page at a time and wraps adding, updating and removing
 * them. The three operations share one write function, which sends the request, announces a
 * success and then reloads a page. The returned object combines the paging state, a ready
 * pagination element and the operations.
 */
import { Pagination } from 'antd';
import type { EitherResult } from 'corvane-err-utils';
import type { SharedMember, SharedMemberGrant } from 'corvane-request-routes';
import { useCallback, useEffect, useEffectEvent } from 'react';
import { useCoreSDK, useCurrentTab, useUserAgent, useUserSetting } from '#web/hooks/index.ts';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useSettingsFeedback } from '../frame/index.ts';
import { useOffsetBasedPagination } from './useOffsetBasedPagination.ts';

/**
 * This one number is the request limit, the step between offsets and the size the pagination
 * control counts with, so the three can't drift apart.
 */
const pageSize = 20;

/** The account's delegates, page by page, with the operations on them. */
export function useSharedMembers({ requireConfirmation }: { requireConfirmation: boolean }) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const { check, confirm } = useSettingsFeedback();
  // An empty string stands for a missing address. The effect and the write function test for it
  // before they send anything.
  const userIdOrEmail = useUserSetting('loginEmail') ?? '';
  const loadPage = useCallback(
    ({ offset }: { offset: number }) =>
      settingsSDK.listSharedMembers({ userIdOrEmail, offset, limit: pageSize }),
    [settingsSDK, userIdOrEmail],
  );
  const pages = useOffsetBasedPagination({ loadPage, pageSize });
  // The paging object is new on each render. As a dependency of the effect it would start a load
  // after every render; an effect event reads the newest one without being a dependency.
  const load = useEffectEvent(() => void pages.reloadCurrentPage());
  const { isFocused } = useCurrentTab();
  // Invitations are accepted elsewhere, so the list is loaded again when the user returns to it.
  useEffect(() => {
    if (userIdOrEmail && isFocused) load();
  }, [userIdOrEmail, isFocused]);

  /** The user may have gone to another page while the request was running. */
  const reloadAfter = useStableCallback((operation: 'add' | 'update' | 'remove') => {
    // Removing the only member shown on page 3 leads to page 2, as page 3 no longer exists. On
    // page 1 the lower bound keeps the number at 1.
    const emptiesPage = operation === 'remove' && pages.data?.members.length === 1;
    pages.jumpToPage(emptiesPage ? Math.max(1, pages.currentPage - 1) : pages.currentPage);
  });

  async function write(
    operation: 'add' | 'update' | 'remove',
    send: () => Promise<EitherResult<unknown>>,
  ): Promise<boolean> {
    // Without an address the request isn't even built. A result that the check turns down ends
    // here too, with neither the success message nor a reload.
    if (!userIdOrEmail || !check(await send(), 'misctext.sendRequestFailed')) return false;
    void message.success(t(`setting.accountAndSecurity.proxyAccess.${operation}Success`));
    reloadAfter(operation);
    return true;
  }

  const total = pages.data?.total ?? 0;
  return {
    ...pages,
    pagination: total > pageSize && (
      <Pagination
        align="end"
        style={{ marginTop: 12 }}
        showSizeChanger={false}
        current={pages.currentPage}
        pageSize={pageSize}
        total={total}
        onChange={pages.jumpToPage}
      />
    ),
    add: (members: SharedMemberGrant[]) =>
      write('add', () =>
        settingsSDK.addSharedMembers({
          userIdOrEmail,
          members,
          ...(requireConfirmation && { requireConfirmation }),
        }),
      ),
    update: (members: SharedMemberGrant[]) =>
      write('update', () => settingsSDK.updateSharedMembers({ userIdOrEmail, members })),
    async remove({ value, type, name }: SharedMember) {
      const question = t('setting.accountAndSecurity.proxyAccess.remove.confirm', {
        name: name || value,
      });
      if (!(await confirm(question, t('misctext.remove')))) return;
      // Whether it worked isn't passed on here, unlike add and update, which resolve to true or
      // false.
      await write('remove', () =>
        settingsSDK.deleteSharedMembers({ userIdOrEmail, members: [{ value, type }] }),
      );
    },
  };
}

export type SharedMembers = ReturnType<typeof useSharedMembers>;
