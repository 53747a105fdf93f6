import { CorVaneButton } from 'corvane-component';
import { useState } from 'react';
import { useAsyncResult, useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsField, SettingsInline, SettingsInput } from '../../frame/index.ts';
import { useVerificationImage } from './useVerificationImage.tsx';

export function useVerificationCodeInfo() {
  const { data, error, reload } = useAsyncResult(useCoreSDK().settingsSDK.getVerificationCodeInfo);
  return { verificationCodeInfo: data, error, reload };
}

/** The field in which the user types what the verification image shows. */
export function useImageCodeField() {
  const { t } = useTranslation();
  const [code, setCode] = useState('');
  const { verificationCodeInfo, error, reload } = useVerificationCodeInfo();
  const { verificationImageNode, refreshVerificationImage } = useVerificationImage({
    src: verificationCodeInfo?.imageSrc,
    alt: t('setting.security.imageCode.alt'),
  });
  return {
    refreshVerificationImage,
    /** Undefined until the image's key has loaded. */
    proof: verificationCodeInfo && {
      verificationCode: code.trim(),
      verificationCodeKey: verificationCodeInfo.verificationCodeKey,
    },
    field: (
      <SettingsField
        label={t('setting.security.imageCode')}
        error={error && t('setting.security.imageCode.loadFailed')}
      >
        <SettingsInline style={{ flexWrap: 'nowrap' }}>
          <SettingsInput value={code} onChange={({ target }) => setCode(target.value)} />
          {verificationImageNode}
          <CorVaneButton type="link" onClick={error ? reload : refreshVerificationImage}>
            {t(error ? 'misctext.retry' : 'setting.security.imageCode.refresh')}
          </CorVaneButton>
        </SettingsInline>
      </SettingsField>
    ),
  };
}
