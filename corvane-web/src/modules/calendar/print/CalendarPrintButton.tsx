/*
 * Prints the calendar from a button, or from another place through `usePrintCalendar`. A click
 * waits for the events, then hands `open` to the late opening, which reads the parameters and
 * mounts the print container. The container must have a place in the tree, so whoever uses the
 * hook has to render its `contextHolder`.
 */
import {
  CorVaneTooltip,
  IconButton,
  PrintIcon,
  useComponentToImperativeAPI,
  useRunningFn,
} from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import { lazy } from 'react';
import { succeeded, useLateOpening, useShowError, useWhileBusy } from '#web/hooks/index.ts';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { CalendarPrintParams, GetPrintParams } from './printParams.ts';

/**
 * `lazy` expects a default export, so the named one is wrapped. The print code loads with the
 * first print.
 */
const CalendarPrintContainer = lazy(async () => ({
  default: (await import('./CalendarPrintContainer.tsx')).CalendarPrintContainer,
}));

/**
 * Adapts the container to the imperative API, which ends a `show` through `onFinish`.
 */
const AwaitedPrint = ({ onFinish, ...params }: CalendarPrintParams & { onFinish: () => void }) => (
  <CalendarPrintContainer {...params} onPrintFinish={onFinish} />
);

export function usePrintCalendar() {
  const { t } = useTranslation();
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedPrint);

  async function action(params: CalendarPrintParams) {
    await show(params);
    return succeeded;
  }
  return { getAction: () => ({ title: t('misctext.print'), action }), contextHolder: ctxHolder };
}

/** `whenLoaded` resolves to the failure if the events couldn't be loaded. */
export function CalendarPrintButton(props: {
  getParams: GetPrintParams;
  whenLoaded: () => Promise<BasicError | undefined>;
}) {
  const { getAction, contextHolder } = usePrintCalendar();
  const { title, action } = getAction();
  const startOpening = useLateOpening();
  const whileBusy = useWhileBusy();
  const showError = useShowError();
  // The calendar has rendered again by the time that its events are there.
  const getParams = useStableCallback(props.getParams);

  const [, print] = useRunningFn(async () => {
    const openWhenAwaited = startOpening();
    // The button's title also names the wait. A failure comes back as a value and stops the print.
    const error = await whileBusy(title, props.whenLoaded());
    if (error) return showError(error, 'calendar.prompt.get.events.failed');
    // Asks for the parameters as late as it can, so the print has the loaded events. If there are
    // none, nothing opens.
    function open() {
      const params = getParams();
      if (params) void action(params);
    }
    openWhenAwaited({ name: title, id: 'print', open });
  });

  return (
    <>
      <CorVaneTooltip title={title} placement="topRight">
        <IconButton hasTooltip title={title} icon={<PrintIcon size={20} />} onClick={print} />
      </CorVaneTooltip>
      {contextHolder}
    </>
  );
}
