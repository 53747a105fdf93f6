import type { MailSDK } from 'corvane-core-sdk';
import { ok } from 'corvane-err-utils';
import { useMemo } from 'react';
import { useAppLanguage, useCoreSDK, useIsUserSettingReady } from '#web/hooks/index.ts';
import type { ExtensionHost, GatewayRequest } from './extensionTypes.ts';
import { getMailHeaders } from './mailHeaders.ts';

/** Shares the reading pane's model, so that an open mail isn't requested a second time. */
async function loadMail(mailSDK: MailSDK, mailId: string) {
  const model = mailSDK.getMailDetailRM({ mailId });
  if (model.value.isLoading && !model.value.detail) {
    const loaded = Promise.withResolvers<void>();
    const unsubscribe = model.onUpdate(({ isLoading }) => isLoading || loaded.resolve());
    await loaded.promise;
    unsubscribe();
  }
  const { detail } = model.value;
  return detail ? ok(detail) : mailSDK.getMailDetailAsync({ mailId });
}

/** Undefined until the account's settings are known. */
export function useExtensionCorvane({
  isMobile,
  gatewayRequest,
}: {
  isMobile: boolean;
  gatewayRequest: GatewayRequest;
}): ExtensionHost | undefined {
  const { mailSDK } = useCoreSDK();
  const language = useAppLanguage().current.language.key;
  const isReady = useIsUserSettingReady();

  return useMemo(() => {
    if (!isReady) return undefined;
    return {
      isMobile,
      request: { gateway: gatewayRequest },
      i18n: { getAppLanguage: () => language },
      mail: {
        async getHeaders(mailId) {
          const mail = await loadMail(mailSDK, mailId);
          return mail.applyOnOk(({ clientExtraInfo }) => getMailHeaders(clientExtraInfo));
        },
      },
    };
  }, [isReady, isMobile, gatewayRequest, language, mailSDK]);
}
