import { CorVaneButton, SuccessIcon, WarningIcon } from 'corvane-component';
import { type BasicError, isNetworkFailure } from 'corvane-err-utils';
import { useState } from 'react';
import { useTheme } from 'styled-components';
import { CorVaneModal } from '#web/components/index.ts';
import { useCoreSDK, useIsOpen, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ImportCalendar, type ImportRequest } from './ImportCalendar.tsx';
import { Buttons, Centered } from './importLayout.ts';

type ImportStatus = 'success' | 'waitForNotify' | 'failed';

const statusKeys = {
  success: 'calendar.import.external.calendar.success',
  waitForNotify: 'calendar.import.external.calendar.waitfor.email.notify',
  failed: 'calendar.import.external.calendar.failed',
} as const;

export function ImportCalendarResult({
  status,
  additionalErrorMessage,
  onSubmit,
}: {
  status: ImportStatus;
  additionalErrorMessage?: string;
  onSubmit: () => void;
}) {
  const { t } = useTranslation();
  const { colorTextPass, colorTextWarn } = useTheme();
  return (
    <>
      <Centered role={status === 'failed' ? 'alert' : 'status'}>
        {status === 'success' && <SuccessIcon size={32} style={{ color: colorTextPass }} />}
        {status === 'failed' && <WarningIcon size={32} style={{ color: colorTextWarn }} />}
        <span style={{ userSelect: 'text' }}>
          {t(statusKeys[status])}
          {status === 'failed' && additionalErrorMessage && `(${additionalErrorMessage})`}
        </span>
      </Centered>
      <Buttons>
        <CorVaneButton autoFocus type="primary" onClick={onSubmit}>
          {t('misctext.done')}
        </CorVaneButton>
      </Buttons>
    </>
  );
}

export function ImportCalendarFlowModal({
  onSubmit,
  onCancel,
}: Record<'onSubmit' | 'onCancel', () => void>) {
  const { t } = useTranslation();
  const { calendarSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const showError = useShowError();
  const isOpen = useIsOpen();
  const [outcome, setOutcome] = useState<{ status: ImportStatus; error?: BasicError }>();

  async function importFile(request: ImportRequest) {
    const result = await calendarSDK.importCalendar(request);
    // Closing the dialog doesn't call the import off.
    if (!isOpen()) {
      if (result.isErr()) showError(result.value, statusKeys.failed);
      else void message.success(t(statusKeys[result.value.importResult]));
      return;
    }
    setOutcome(
      result.isOk()
        ? { status: result.value.importResult }
        : { status: 'failed', error: result.value },
    );
  }

  const describe = ({ code, message }: BasicError) =>
    isNetworkFailure(code)
      ? t('errorResult.offline')
      : `${t('misctext.errorCode')}: ${code}${message ? `, ${message}` : ''}`;

  return (
    <CorVaneModal
      open
      hideFooter
      size="S"
      titleOption={{ title: t('calendar.import.external.calendar.title'), closable: true }}
      contentOption={{ flexBasis: '228px' }}
      contentStyle={{ display: 'flex', flexDirection: 'column', gap: 12 }}
      onCancel={onCancel}
    >
      {outcome ? (
        <ImportCalendarResult
          status={outcome.status}
          additionalErrorMessage={outcome.error && describe(outcome.error)}
          onSubmit={onSubmit}
        />
      ) : (
        <ImportCalendar onSubmit={importFile} onCancel={onCancel} />
      )}
    </CorVaneModal>
  );
}
