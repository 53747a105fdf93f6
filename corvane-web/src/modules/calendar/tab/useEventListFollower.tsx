import { notification } from 'antd';
import { CorVaneButton } from 'corvane-component';
import type { CalendarEventListReactiveModel } from 'corvane-core-sdk';
import type { BasicError } from 'corvane-err-utils';
import { useEffect, useEffectEvent } from 'react';
import { ErrorMessage } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** Calls `onUpdate` for every change of the list, and reports a failed load. Render the result. */
export function useEventListFollower(model: CalendarEventListReactiveModel, onUpdate: () => void) {
  const { t } = useTranslation();
  const [notifications, holder] = notification.useNotification({ placement: 'bottomRight' });
  const notifyUpdate = useEffectEvent(onUpdate);

  const showFailure = useEffectEvent(({ code, traceId, message }: BasicError) => {
    const key = crypto.randomUUID();
    const text = message || t('calendar.prompt.get.events.failed.prompt');
    notifications.error({
      key,
      duration: 10,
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
      wasLoading = isLoading;
      closeFailure?.();
      closeFailure = error && !isLoading ? showFailure(error) : undefined;
    });
    return () => {
      unsubscribe();
      closeFailure?.();
    };
  }, [model]);

  return holder;
}
