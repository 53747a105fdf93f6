import { notification } from 'antd';
import { CorVaneButton } from 'corvane-component';
import type { CalendarEventListReactiveModel } from 'corvane-core-sdk';
import type { BasicError } from 'corvane-err-utils';
import { useEffect, useEffectEvent, useRef } from 'react';
import { ErrorMessage } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/**
 * Calls `onUpdate` for every change of the list. Reports a failed load until another one has succeeded.
 * Render the result.
 */
export function useEventListFollower(model: CalendarEventListReactiveModel, onUpdate: () => void) {
  const { t } = useTranslation();
  // Inside the view, so that it hides with the calendar's tab.
  const container = useRef<HTMLDivElement>(null);
  const [notifications, holder] = notification.useNotification({
    placement: 'bottomRight',
    getContainer: () => container.current ?? document.body,
  });
  const notifyUpdate = useEffectEvent(onUpdate);

  const showFailure = useEffectEvent(({ code, traceId, message }: BasicError) => {
    const key = crypto.randomUUID();
    const text = message || t('calendar.prompt.get.events.failed.prompt');
    notifications.error({
      key,
      // Without it, a calendar that couldn't load looks like a week without appointments.
      duration: 0,
      title: t('calendar.prompt.get.events.failed'),
      description: <ErrorMessage code={code} traceId={traceId} message={text} t={t} />,
      actions: (
        <CorVaneButton type="primary" onClick={() => model.reload()}>
          {t('misctext.retry')}
        </CorVaneButton>
      ),
    });
    return () => notifications.destroy(key);
  });

  useEffect(() => {
    let closeFailure: (() => void) | undefined;
    let wasLoading = model.value.isLoading;
    const unsubscribe = model.onUpdate(({ isLoading, error }) => {
      // The start of a load changes no event, and would only render the previous range again.
      if (wasLoading || !isLoading) notifyUpdate();
      const hasEnded = wasLoading && !isLoading;
      wasLoading = isLoading;
      if (isLoading) return;
      // The model repeats a failed load silently. The user has already been told of that failure.
      if (!error || hasEnded) {
        closeFailure?.();
        closeFailure = undefined;
      }
      if (error) closeFailure ??= showFailure(error);
    });
    return () => {
      unsubscribe();
      closeFailure?.();
    };
  }, [model]);

  return <div ref={container}>{holder}</div>;
}
