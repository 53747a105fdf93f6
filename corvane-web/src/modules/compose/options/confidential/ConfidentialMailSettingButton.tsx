/*
 * Renders the compose option that opens the confidential mail settings through the caller's
 * `onClick`.
 */
import { LockLOutlinedIcon } from 'corvane-component';
import { useTheme } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ButtonInMoreOptions } from '../ButtonInMoreOptions.tsx';

export function ConfidentialMailSettingButton({
  disabled = false,
  onClick,
}: {
  disabled?: boolean;
  onClick: () => void;
}) {
  const { t } = useTranslation();
  // One text serves as both the visible label and the accessible name, so the two can't differ.
  const label = t('compose.set.confidential.mail');
  return (
    <ButtonInMoreOptions aria-label={label} disabled={disabled} onClick={onClick}>
      <LockLOutlinedIcon size={12} style={{ color: useTheme().colorTextSecondary }} />
      {label}
    </ButtonInMoreOptions>
  );
}
