import { useMemo } from 'react';
import { type AppInterface, useCoreSDK } from '#web/hooks/index.ts';
import { useServerPrintMail } from './serverPages.ts';
import { type OpenSetting, useCreateAppInterface } from './useCreateAppInterface.ts';
import { useRunWithAccountSdk } from './useRunWithAccountSdk.ts';

/**
 * The application interface of the web client. Another account has its own printing and calendar,
 * and shares every other operation with the default account.
 */
export function useAppContextApi({
  openSettingWithErrorMessage,
}: {
  openSettingWithErrorMessage: OpenSetting;
}): { getAppApi: (accountId?: string) => AppInterface } {
  const defaultAccountId = useCoreSDK().accountId;
  const printMail = useServerPrintMail();
  const runWithAccountSdk = useRunWithAccountSdk('misctext.operate.fail');
  const createAppInterface = useCreateAppInterface({
    runWithAccountSdk,
    openSetting: openSettingWithErrorMessage,
  });

  return useMemo(() => {
    const withPrinting = (api: AppInterface, accountId: string): AppInterface => ({
      ...api,
      mail: {
        ...api.mail,
        printMail: (mail) => runWithAccountSdk(accountId, (sdk) => printMail(mail, sdk)),
      },
    });
    const defaultApi = withPrinting(createAppInterface(defaultAccountId), defaultAccountId);
    return {
      getAppApi(accountId = defaultAccountId) {
        if (accountId === defaultAccountId) return defaultApi;
        const { calendar } = createAppInterface(accountId);
        return withPrinting({ ...defaultApi, calendar }, accountId);
      },
    };
  }, [createAppInterface, defaultAccountId, runWithAccountSdk, printMail]);
}
