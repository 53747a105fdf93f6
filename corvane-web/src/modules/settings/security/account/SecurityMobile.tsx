import { CorVaneButton } from 'corvane-component';
import { SecurityOperationTypes } from 'corvane-interface';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useSettingsModel } from '../modelHooks.ts';
import { useValidateIdentity, useValidateLoginPassword } from '../verification/index.ts';
import { useMobileOrQuestionsCheck } from '../verification/useValidateIdentity.tsx';
import { StatusRow } from './StatusRow.tsx';
import { useBindSecurityMobileModal } from './useBindSecurityMobileModal.tsx';

export function SecurityMobile() {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const source = useSettingsModel(settingsSDK.getSecurityMobileRM());
  const passwordCheck = useValidateLoginPassword();
  const identityCheck = useValidateIdentity();
  const unbindCheck = useMobileOrQuestionsCheck();
  const binding = useBindSecurityMobileModal();
  const { securityMobile } = source.value;

  async function bind() {
    const { isSuccess } = await passwordCheck.validateLoginPassword({
      modalTitle: t('setting.security.vaildate.bindMobile'),
    });
    if (isSuccess) binding.showModal('bind');
  }
  async function change() {
    const { isSuccess } = await identityCheck.validateIdentity({
      operationType: SecurityOperationTypes.UpdateMobile,
      // Otherwise the answers alone could put in a number that passes every later mobile check.
      // A lost number is removed by the questions, and a new one then needs the login password.
      mustValidateSecurityMobile: true,
    });
    if (isSuccess) binding.showModal('change');
  }
  const unbind = () =>
    unbindCheck.run({
      operationType: SecurityOperationTypes.UnbindMobile,
      submitCode: settingsSDK.unbindSecurityMobile,
      submitAnswers: settingsSDK.unbindSecurityMobileByQuestions,
    });

  return (
    <>
      <StatusRow
        label={t('setting.security.mobile')}
        source={source}
        status={securityMobile ?? t('setting.security.notSet')}
      >
        {securityMobile && (
          <CorVaneButton onClick={unbind}>{t('setting.security.mobile.unbind')}</CorVaneButton>
        )}
        <CorVaneButton onClick={securityMobile ? change : bind}>
          {t(securityMobile ? 'setting.security.mobile.change' : 'setting.security.mobile.bind')}
        </CorVaneButton>
      </StatusRow>
      {passwordCheck.modalPlaceholder}
      {identityCheck.modal}
      {unbindCheck.modal}
      {binding.modal}
    </>
  );
}
