/*
 * Assembles the application interface that the shell offers to features, plus the popup and dialog
 * nodes that it relies on. The default account's interface is built once per memo and serves as
 * the base for the others. For another account, `getAppApi` takes a few operations from a freshly
 * built interface and lays them over that base. Printing is added last in both cases, bound to the
 * account in question.
 */
import { createElement, Fragment, type ReactNode, useMemo } from 'react';
import { type AppInterface, useCoreSDK } from '#web/hooks/index.ts';
import { usePopupWindowController } from '../popups/usePopupWindowController.tsx';
import { useServerPrintMail } from './serverPages.ts';
import { type OpenSetting, useCreateAppInterface } from './useCreateAppInterface.ts';
import { useRunWithAccountSdk } from './useRunWithAccountSdk.ts';
import { useSharedDialogs } from './useSharedDialogs.tsx';

/**
 * The application interface of the web client. Another account has its own printing, calendar,
 * compose popups and new rules, and shares every other operation with the default account.
 */
export function useAppContextApi({
  openSettingWithErrorMessage,
}: {
  openSettingWithErrorMessage: OpenSetting;
}): { getAppApi: (accountId?: string) => AppInterface; modalNodes: ReactNode } {
  const { popupWindowApi, popupNodes } = usePopupWindowController();
  const defaultAccountId = useCoreSDK().accountId;
  const printMail = useServerPrintMail();
  const runWithAccountSdk = useRunWithAccountSdk('misctext.operate.fail');
  // The nodes are split off for rendering. What remains are the functions that open the dialogs,
  // which the factory takes as options.
  const { dialogNodes, ...dialogs } = useSharedDialogs();
  const createAppInterface = useCreateAppInterface({
    runWithAccountSdk,
    popupWindowApi,
    ...dialogs,
    openSetting: openSettingWithErrorMessage,
  });

  const api = useMemo(() => {
    const withPrinting = (api: AppInterface, accountId: string): AppInterface => ({
      ...api,
      mail: {
        ...api.mail,
        // `printMail` would use the current account by default, so the resolved SDK is passed
        // explicitly.
        printMail: (mail) => runWithAccountSdk(accountId, (sdk) => printMail(mail, sdk)),
      },
    });
    const defaultApi = withPrinting(createAppInterface(defaultAccountId), defaultAccountId);
    return {
      // The default account gets the same object for as long as the memo holds, whereas another
      // account gets a new object from each call.
      getAppApi(accountId = defaultAccountId) {
        if (accountId === defaultAccountId) return defaultApi;
        const {
          calendar,
          mail: { composeInPopupWindow },
          settings: { createMailFilterRule },
        } = createAppInterface(accountId);
        const mail = { ...defaultApi.mail, composeInPopupWindow };
        const settings = { ...defaultApi.settings, createMailFilterRule };
        // `defaultApi.mail` already carries the default account's `printMail`, so this outer call
        // has to replace it.
        return withPrinting({ ...defaultApi, mail, calendar, settings }, accountId);
      },
    };
  }, [createAppInterface, defaultAccountId, runWithAccountSdk, printMail]);
  // The nodes stay outside the memo, so a dialog that renders again doesn't change `getAppApi`.
  return { ...api, modalNodes: createElement(Fragment, null, popupNodes, dialogNodes) };
}
