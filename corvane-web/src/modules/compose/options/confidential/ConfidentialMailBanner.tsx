/*
 * Shows the confidential settings of a mail in one banner, with buttons to edit them or turn them
 * off. The missing-password test is exported, so that the banner and the check before sending
 * follow the same rule.
 */
import { LockLOutlinedIcon } from 'corvane-component';
import type { ConfidentialMailConfig } from 'corvane-core-sdk';
import { Banner } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ButtonInMoreOptions } from '../ButtonInMoreOptions.tsx';

/**
 * False without a config or without protection. An empty password counts as missing.
 */
export function isPasswordMissing(config: ConfidentialMailConfig | undefined): boolean {
  return Boolean(config?.passwordProtected && !config.password);
}

export function ConfidentialMailBanner({
  config,
  onUpdate,
  onRemove,
}: {
  config: ConfidentialMailConfig;
  onUpdate: () => void;
  onRemove: () => void;
}) {
  const { t } = useTranslation();
  const needsPassword = isPasswordMissing(config);
  // Parts that don't apply are falsy and add no text. With `expiresInDays` 7, nothing forbidden
  // and a required password missing, two parts follow the title, each after ' · '.
  const details = [
    config.expiresInDays && t('compose.confidential.expires', { count: config.expiresInDays }),
    config.operationForbidden && t('compose.confidential.forbidden'),
    config.password && t('compose.confidential.protected'),
    needsPassword && t('compose.confidential.password.missing'),
  ];
  return (
    <Banner
      role="group"
      aria-label={t('compose.confidential')}
      type={needsPassword ? 'warning' : 'info'}
      icon={<LockLOutlinedIcon size={16} />}
      message={
        <>
          <strong>{t('compose.confidential')}</strong>
          {details.map((detail) => (detail ? ` · ${detail}` : '')).join('')}
        </>
      }
      action={
        <>
          <ButtonInMoreOptions onClick={onUpdate}>{t('misctext.edit')}</ButtonInMoreOptions>
          <ButtonInMoreOptions onClick={onRemove}>
            {t('compose.option.turnOff')}
          </ButtonInMoreOptions>
        </>
      }
    />
  );
}
