import { CorVaneButton } from 'corvane-component';
import { getReactiveValueUntil } from 'corvane-utils';
import {
  useApp,
  useCoreSDK,
  useFeatureSet,
  useLateOpening,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useSensitiveOperation } from '../verification/index.ts';
import { StatusRow } from './StatusRow.tsx';
import { useUpdatePasswordModal } from './useUpdatePasswordModal.tsx';

export function LoginPassword() {
  const { t } = useTranslation();
  const { globalConfigSDK } = useCoreSDK();
  const { enableSensitiveOperationAPI, logoutAfterChangePassword } = useFeatureSet();
  const { message, confirm, openLinkExternal } = useUserAgent();
  const { settings } = useApp();
  const { showModal, updatePasswordModal } = useUpdatePasswordModal();
  const { sensitiveOperate, modalPlaceholder } = useSensitiveOperation();
  const startOpening = useLateOpening();
  const title = t('setting.accountAndSecurity.securityInfo.button.changePwd');

  async function changePassword() {
    if (!enableSensitiveOperationAPI) return showModal();
    const openWhenAwaited = startOpening();
    const domain = globalConfigSDK.getDomainConfigRM();
    await getReactiveValueUntil(domain, ({ inited }) => inited);
    const url = domain.value.domainConfig.accountPasswordUpdateExternalLink;
    if (url) {
      return openWhenAwaited({ name: title, id: url, open: () => openLinkExternal({ url }) });
    }

    const logout = logoutAfterChangePassword ? settings.logout : undefined;
    if (logout) {
      const { isConfirmed } = await confirm({
        title: t('misctext.prompt'),
        content: t('setting.accountAndSecurity.securityInfo.password.change.confirm'),
        okText: t('common.continue'),
      });
      if (!isConfirmed) return;
    }
    if (!(await sensitiveOperate({ action: 'updatePassword', modalTitle: title })).isSuccess)
      return;
    void message.success(t('setting.accountAndSecurity.securityInfo.password.updateSuccess'));
    logout?.();
  }

  return (
    <>
      <StatusRow
        label={t('setting.security.password')}
        status={t('setting.security.password.status')}
      >
        <CorVaneButton onClick={changePassword}>{title}</CorVaneButton>
      </StatusRow>
      {updatePasswordModal}
      {modalPlaceholder}
    </>
  );
}
