import { CorVaneButton } from 'corvane-component';
import { useCoreSDK, useLateOpening, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useConfirmDialog } from '../../frame/index.ts';
import { StatusRow } from './StatusRow.tsx';

export function CancelAccount() {
  const { t } = useTranslation();
  const { accountId, settingsSDK } = useCoreSDK();
  const { openLinkInApp } = useUserAgent();
  const showError = useShowError();
  const startOpening = useLateOpening();
  const confirm = useConfirmDialog();
  const title = t('setting.security.cancelAccount');

  const cancelAccount = () =>
    confirm({
      icon: null,
      content: t('setting.accountAndSecurity.securityInfo.cancelAccount.prompt'),
      okText: t('common.continue'),
      async onOk() {
        const openWhenAwaited = startOpening();
        const page = await settingsSDK.getCancelAccountUrl();
        if (page.isErr()) showError(page.value, 'misctext.sendRequestFailed');
        else {
          const { url } = page.value;
          const open = () => openLinkInApp({ accountId, url, title });
          openWhenAwaited({ name: title, id: accountId, open });
        }
      },
    });

  return (
    <StatusRow
      label={t('setting.security.account')}
      status={t('setting.security.cancelAccount.description')}
    >
      <CorVaneButton danger onClick={cancelAccount}>
        {title}
      </CorVaneButton>
    </StatusRow>
  );
}
