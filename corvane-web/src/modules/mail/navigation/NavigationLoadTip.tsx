/*
 * Shows a warning with the error's code and a button that runs the caller's retry. The error prop
 * alone decides whether the tip shows: what onRetry resolves to is not read here, so the caller
 * has to clear the error once a retry has worked. While a retry runs, the button is disabled and
 * can't start a second one.
 */
import { useRunningFn } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';
import { styled } from 'styled-components';
import { Banner, ErrorMessage } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LinkButton } from '../shared/LinkButton.ts';

const Tip = styled.div`
  margin-bottom: 8px;
  font-size: ${({ theme }) => theme.fontSizeS};

  > div {
    line-height: 18px;
  }

  button {
    display: block;
    margin-top: 4px;
  }

  button:disabled {
    color: ${({ theme }) => theme.colorTextDisabled};
  }
`;

/** Tells the user that the folders are missing; by default, that only the usual ones are shown. */
export function NavigationLoadTip({
  error,
  messageKey = 'mail.navigation.load.defaultView.failed',
  onRetry,
}: {
  error: BasicError | undefined;
  messageKey?: ParseKeys;
  onRetry: () => Promise<unknown>;
}) {
  const { t } = useTranslation();
  const [isRetrying, retry] = useRunningFn(onRetry);
  // This return has to stay below the hooks, as React needs the same hooks on each render, whether
  // or not there is an error.
  if (!error) return null;
  const message = (
    <>
      <ErrorMessage message={t(messageKey)} code={error.code} t={t} />
      <LinkButton disabled={isRetrying} onClick={() => void retry()}>
        {t('misctext.retry')}
      </LinkButton>
    </>
  );
  return (
    <Tip role="status">
      <Banner type="warning" icon={false} message={message} />
    </Tip>
  );
}
