import type { BasicError } from 'corvane-err-utils';
import type { MouseEvent } from 'react';
import { ErrorMessage, Result } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LinkButton } from './LinkButton.ts';

export function MailListError({ reload, error }: { reload: () => unknown; error?: BasicError }) {
  const { t } = useTranslation();
  function retry(event: MouseEvent) {
    event.preventDefault();
    event.stopPropagation();
    reload();
  }
  return (
    <div role="alert" style={{ padding: '0 24px', overflowWrap: 'anywhere' }}>
      <Result
        type="exception"
        subTitle={
          error && (
            <ErrorMessage
              message={error.message || t('misctext.list.loadFailed')}
              code={error.code}
              traceId={error.traceId}
              t={t}
            />
          )
        }
        extra={<LinkButton onClick={retry}>{t('misctext.try.again')}</LinkButton>}
      />
    </div>
  );
}
