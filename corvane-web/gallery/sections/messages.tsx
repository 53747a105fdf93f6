/*
 * Shows how failures, toasts, empty views and waiting are presented. One error element, built in
 * Section, is used in three places: on its own, inside a toast and as the subtitle of a failed
 * view, so the three can be compared. The toast needs contextHolder in the rendered tree, because
 * the message hook draws its toasts through it. Buttons here lead to a toast or do nothing, and no
 * request is made.
 */
import { message } from 'antd';
import { MessageContentWithAction } from 'corvane-component';
import { err } from 'corvane-err-utils';
import {
  AccountListStatus,
  AiTrialIndicator,
  CorVaneButton,
  ErrorMessage,
  Result,
  SpinLoading,
} from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Messages and progress';

/**
 * A shared handler for the action and the close button of the message, so that both can be passed
 * without any effect following a click.
 */
const nothing = () => undefined;
/**
 * An error result as a failed request would give it, made once at module level. AccountListStatus
 * gets it as its result for the failed state, and is rendered further down without a result for
 * the state of waiting.
 */
const noAccounts = err({
  code: 'REQUEST_TIMEOUT',
  reason: 'no answer',
  traceId: '3c59dc048e8850243be8079a5c74d079',
});

export function Section() {
  const { t } = useTranslation();
  // The hook form is used in place of the static message functions, so toasts are rendered inside
  // this tree and can read its React context, such as the theme.
  const [toasts, contextHolder] = message.useMessage();
  // Built inside the component because it needs t from the translation hook. It carries a trace
  // id, unlike the "http:503" specimen, which has a code only.
  const failure = (
    <ErrorMessage
      message="The folder could not be renamed."
      code="FOLDER_NAME_TAKEN"
      traceId="b1946ac92492d2347c6235b4d2611184"
      t={t}
    />
  );
  return (
    <>
      {contextHolder}
      <Specimens title="Errors">
        <Specimen label="with a trace id">{failure}</Specimen>
        <Specimen label="with a code only">
          <ErrorMessage message="The mail could not be sent." code="http:503" t={t} />
        </Specimen>
        <Specimen label="account list">
          <AccountListStatus result={noAccounts} />
        </Specimen>
      </Specimens>
      <Specimens title="Toasts">
        <Specimen label="an error">
          <CorVaneButton onClick={() => toasts.error(failure)}>Show</CorVaneButton>
        </Specimen>
        <Specimen label="something to do, and a way to close it">
          <MessageContentWithAction
            content="The mail leaves in 10 seconds."
            action={{ title: 'Recall', onClick: nothing }}
            onClose={nothing}
          />
        </Specimen>
        <Specimen label="content only">
          <MessageContentWithAction content="The mail was sent." />
        </Specimen>
      </Specimens>
      <Specimens title="Views without content">
        <Specimen label="empty">
          <Result
            type="noContent"
            title="No mails"
            subTitle="New mails in this folder appear here."
            maxWidth="280px"
          />
        </Specimen>
        <Specimen label="failed">
          <Result
            type="exception"
            title="The calendar could not be loaded"
            subTitle={failure}
            extra={<CorVaneButton type="primary">Try again</CorVaneButton>}
            maxWidth="320px"
          />
        </Specimen>
        <Specimen label="without a picture">
          <Result noImage type="noContent" title="No results" subTitle="Try another word." />
        </Specimen>
      </Specimens>
      <Specimens title="Waiting and marks">
        <Specimen label="account list on its way">
          <AccountListStatus />
        </Specimen>
        <Specimen label="large, with a text">
          <SpinLoading size="large" text="Reading the archive" />
        </Specimen>
        <Specimen label="assistant feature on trial">
          <AiTrialIndicator />
        </Specimen>
      </Specimens>
    </>
  );
}
