/*
 * Renders the controls of an event's online meeting: a link button that calls `onExpand`, a select
 * of providers, and an error line with a retry. The views keep no state of their own.
 * `OnlineMeetingSelector` takes the result of `useOnlineMeeting`, passes its `selectorProps` to
 * the select, and sends a retry back to `create` with the provider that failed.
 */
import { CorVaneButton } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import { styled } from 'styled-components';
import { BorderlessSelect, CorVaneTooltip, ErrorMessage } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { findMeetingProvider } from './useMeetingProviders.ts';
import { noMeetingOption, type OnlineMeeting } from './useOnlineMeeting.ts';

const Alert = styled.span`
  color: ${({ theme }) => theme.colorTextError};
`;

/**
 * An empty message falls back to a general text, so there is something to read besides the code.
 */
function RequestError({ error: { code, message, traceId } }: { error: BasicError }) {
  const { t } = useTranslation();
  return (
    <ErrorMessage
      code={code}
      traceId={traceId}
      t={t}
      message={message || t('misctext.operate.fail')}
    />
  );
}

export function OnlineMeetingEntry({
  disabled,
  isRecurring,
  onExpand,
  capabilitiesError,
  onRetryCapabilities,
}: {
  disabled: boolean;
  /**
   * Chooses the tooltip and nothing else; the caller has to set `disabled` as well to block the
   * button.
   */
  isRecurring: boolean;
  onExpand: () => void;
  capabilitiesError?: BasicError;
  onRetryCapabilities: () => void;
}) {
  const { t } = useTranslation();
  const title = t('calendar.onlineMeeting.title');
  // Spread into both buttons, so `disabled` blocks the retry together with the entry. `as const`
  // keeps the literal types that the button's props need.
  const link = { type: 'link', size: 'small', disabled } as const;
  return (
    <>
      <CorVaneTooltip
        title={isRecurring ? t('calendar.onlineMeeting.noRecurring') : undefined}
        placement="topRight"
        arrow={{ pointAtCenter: true }}
      >
        <CorVaneButton {...link} aria-label={title} onClick={onExpand}>
          {title}
        </CorVaneButton>
      </CorVaneTooltip>
      {capabilitiesError && (
        <CorVaneTooltip title={<RequestError error={capabilitiesError} />}>
          <CorVaneButton {...link} onClick={onRetryCapabilities}>
            {t('misctext.retry')}
          </CorVaneButton>
        </CorVaneTooltip>
      )}
    </>
  );
}

export function MeetingRequestError(props: {
  error: BasicError;
  onRetry: () => void;
  disabled: boolean;
}) {
  const { t } = useTranslation();
  return (
    <Alert role="alert">
      <RequestError error={props.error} />
      <CorVaneButton type="link" size="small" disabled={props.disabled} onClick={props.onRetry}>
        {t('misctext.retry')}
      </CorVaneButton>
    </Alert>
  );
}

export function OnlineMeetingSelector({
  meeting,
  isCreating,
  disabled,
}: {
  meeting: OnlineMeeting;
  isCreating: boolean;
  disabled: boolean;
}) {
  const { t } = useTranslation();
  const { availableMeetingProviders, selectorProps, failure } = meeting;
  // Looks the title up among all defined providers, not just the available ones, so a meeting
  // whose provider is no longer offered keeps its name. A provider without a definition gets the
  // general title.
  const toLabel = (value: unknown) =>
    value === noMeetingOption
      ? t('calendar.onlineMeeting.none')
      : t(findMeetingProvider(String(value))?.titleKey ?? 'calendar.onlineMeeting.title');
  // The option for no meeting comes last and is there even when no provider is available.
  const values = [...availableMeetingProviders.map(({ provider }) => provider), noMeetingOption];
  // During creation the value is undefined, which lets the "adding" placeholder show, and the
  // select is locked against a second choice.
  return (
    <>
      <BorderlessSelect
        {...selectorProps}
        aria-label={t('calendar.onlineMeeting.title')}
        placeholder={t(`calendar.onlineMeeting.${isCreating ? 'adding' : 'choose'}`)}
        value={isCreating ? undefined : selectorProps.value}
        disabled={disabled || isCreating}
        labelRender={({ value }) => toLabel(value)}
        options={values.map((value) => ({ value, label: toLabel(value) }))}
      />
      {failure && (
        <MeetingRequestError
          error={failure.error}
          disabled={disabled}
          onRetry={() => void meeting.create(failure.provider)}
        />
      )}
    </>
  );
}
