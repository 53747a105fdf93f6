import { formatBpmsSpeed } from 'corvane-utils';
import { useExpiredSignIn } from '../host/index.ts';
import { useTranslation } from '../useTranslation.ts';

/** Returns a function that formats the speed of an upload, or says what it is waiting for. */
export function useUploadSpeedText() {
  const { t } = useTranslation();
  const { isExpired } = useExpiredSignIn();
  const waitingKey = isExpired
    ? 'desktop.mail.account.restore_failed.title'
    : 'misctext.upload.offline';
  return ({ speedBpms, isConnectionLost }: { speedBpms: number; isConnectionLost?: boolean }) =>
    isConnectionLost ? t(waitingKey) : formatBpmsSpeed(speedBpms);
}
