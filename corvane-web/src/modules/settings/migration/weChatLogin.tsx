import { CorVaneButton } from 'corvane-component';
import type { EitherResult } from 'corvane-err-utils';
import { useCallback, useState } from 'react';
import { SpinLoading } from '#web/components/index.ts';
import { useAsyncResult, useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsHint, SettingsLoadError } from '../frame/index.ts';
import { usePolledResult } from './usePolledResult.ts';

const qrSize = 176;
const scanIntervalMs = 1500;

/** After a failed request, the QR login is not offered. */
export function useMigrateWeChatLoginAvailable(taskId: string) {
  const { settingsSDK } = useCoreSDK();
  const { enableMigrateWeChatQrCodeLoginApi: isEnabled } = useFeatureSet();
  const request = useCallback(
    () => settingsSDK.getMigrateWeChatLoginAvailable(taskId),
    [settingsSDK, taskId],
  );
  const { result } = useAsyncResult(isEnabled ? request : undefined);
  return { available: Boolean(result?.isOk() && result.value.available) };
}

const isWaiting = (scan: EitherResult<{ scanStatus: string }>) =>
  scan.isErr() || scan.value.scanStatus === 'WAITING';

type QrProps = { taskId: string; refresh: () => void };

/** A confirmed scan starts the task, which takes this view away. */
function Scan({
  qrCodeId,
  qrCodeUrl,
  taskId,
  refresh,
}: QrProps & { qrCodeId: string; qrCodeUrl: string }) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const check = useCallback(
    () => settingsSDK.getMigrateWeChatLoginScanResult({ qrCodeId, taskId }),
    [settingsSDK, qrCodeId, taskId],
  );
  const scan = usePolledResult(check, isWaiting, scanIntervalMs);
  const isExpired = scan?.isOk() && scan.value.scanStatus === 'EXPIRED';
  return (
    <div style={{ display: 'grid', justifyItems: 'start', gap: 8 }}>
      <img
        src={qrCodeUrl}
        alt={t('settings.migration.wechat.code')}
        width={qrSize}
        height={qrSize}
        style={{ opacity: isExpired ? 0.15 : 1 }}
      />
      <SettingsHint role="status">
        {t(isExpired ? 'settings.migration.wechat.expired' : 'settings.migration.wechat.scan')}
      </SettingsHint>
      <CorVaneButton size="small" onClick={refresh}>
        {t('misctext.refresh')}
      </CorVaneButton>
    </div>
  );
}

function QrView(props: QrProps) {
  const { settingsSDK } = useCoreSDK();
  const { result: code } = useAsyncResult(settingsSDK.getMigrateWeChatLoginQrCode);
  if (!code) return <SpinLoading style={{ width: qrSize, height: qrSize }} />;
  if (code.isErr()) return <SettingsLoadError error={code.value} reload={props.refresh} />;
  return <Scan {...props} {...code.value} />;
}

export function MigrateWeChatQrCode({ taskId }: { taskId: string }) {
  const [attempt, setAttempt] = useState(1);
  return <QrView key={attempt} taskId={taskId} refresh={() => setAttempt(attempt + 1)} />;
}
