import { CorVaneButton } from 'corvane-component';
import { type ReactNode, useState } from 'react';
import { ErrorBoundary, Result } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { CenteredArea } from '../layout/CenteredArea.ts';
import { parseError } from '../layout/parseError.ts';

/** Confines a crash to its tab. */
export function TabErrorBoundary({
  onRetry,
  children,
}: {
  onRetry: () => void;
  children: ReactNode;
}) {
  const { t } = useTranslation();
  const [attempt, setAttempt] = useState(0);
  return (
    <ErrorBoundary
      key={attempt}
      fallback={(_error, thrown) => (
        <Failure
          title={t('shell.tab.crashed.title')}
          detail={
            <>
              <div>{t('shell.tab.crashed.hint')}</div>
              <small>{parseError(thrown).message}</small>
            </>
          }
          onRetry={() => {
            onRetry();
            setAttempt(attempt + 1);
          }}
        />
      )}
    >
      {children}
    </ErrorBoundary>
  );
}

function Failure(props: { title: string; detail: ReactNode; onRetry: () => void }) {
  const { t } = useTranslation();
  return (
    <CenteredArea role="alert" data-tab-failure>
      <Result
        type="exception"
        maxWidth={420}
        title={props.title}
        subTitle={props.detail}
        extra={<CorVaneButton onClick={props.onRetry}>{t('misctext.retry')}</CorVaneButton>}
      />
    </CenteredArea>
  );
}
