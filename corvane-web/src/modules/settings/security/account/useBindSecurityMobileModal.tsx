import { GlobalErrCode } from 'corvane-err-utils';
import { SecurityOperationTypes } from 'corvane-interface';
import { useMemo, useState } from 'react';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsField,
  SettingsFormDialog,
  SettingsInput,
  SettingsSelect,
  useSettingsFeedback,
} from '../../frame/index.ts';
import { CheckCodeField } from '../verification/CheckCodeField.tsx';
import { getInitialRegion, listRegionOptions, toSecurityMobile } from './regions.ts';

type BindType = 'bind' | 'change';
type Binding = { mobile: string; verificationCode: string };

function BindSecurityMobileModal({
  type,
  onSubmit,
  onCancel,
}: {
  type: BindType;
  onSubmit: (binding: Binding) => Promise<unknown>;
  onCancel: () => void;
}) {
  const { t, i18n } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const showError = useShowError();
  const regions = useMemo(() => listRegionOptions(i18n.language), [i18n.language]);
  const [region, setRegion] = useState(getInitialRegion);
  const [number, setNumber] = useState('');
  const [code, setCode] = useState('');
  const mobile = toSecurityMobile(region, number);

  /** Whether there is a number; if not, says so. */
  function checkNumber() {
    if (number.trim()) return true;
    showError(
      {
        code: GlobalErrCode.SETTINGS_BIND_SECURITY_MOBILE_EMPTY,
        reason: 'The mobile number is empty.',
      },
      'setting.accountAndSecurity.securityInfo.bindMobile.mobileNumber.empty',
    );
    return false;
  }

  function submit() {
    if (!checkNumber()) return;
    if (!code.trim()) {
      return showError(
        {
          code: GlobalErrCode.SETTINGS_BIND_SECURITY_MOBILE_CHECK_CODE_EMPTY,
          reason: 'The code is empty.',
        },
        'setting.accountAndSecurity.securityInfo.checkCode.empty',
      );
    }
    return onSubmit({ mobile, verificationCode: code.trim() });
  }

  return (
    <SettingsFormDialog
      title={t(`setting.security.mobile.${type}.title`)}
      onSubmit={submit}
      onCancel={onCancel}
    >
      <SettingsField label={t('setting.security.mobile.region')}>
        <SettingsSelect width="100%" options={regions} value={region} onChange={setRegion} />
      </SettingsField>
      <SettingsField label={t('setting.security.mobile.number')}>
        <SettingsInput
          type="tel"
          autoFocus
          value={number}
          onChange={({ target }) => setNumber(target.value)}
        />
      </SettingsField>
      <CheckCodeField
        value={code}
        onChange={setCode}
        canSend={checkNumber}
        onSend={() =>
          settingsSDK.sendCheckCodeToMobile({
            operation: SecurityOperationTypes.BindMobile,
            mobile,
          })
        }
      />
    </SettingsFormDialog>
  );
}

export function useBindSecurityMobileModal() {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const { check } = useSettingsFeedback();
  const [type, setType] = useState<BindType>();

  async function bind(binding: Binding) {
    if (
      !check(
        await settingsSDK.bindSecurityMobile(binding),
        'setting.accountAndSecurity.securityInfo.bindSecurityMobile.failed',
      )
    )
      return;
    void message.success(t('setting.accountAndSecurity.securityInfo.bindSecurityMobile.success'));
    setType(undefined);
  }

  return {
    showModal: (shown: BindType) => setType(shown),
    modal: type && (
      <BindSecurityMobileModal type={type} onSubmit={bind} onCancel={() => setType(undefined)} />
    ),
  };
}
