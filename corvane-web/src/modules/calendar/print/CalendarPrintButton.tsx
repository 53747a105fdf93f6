import { CorVaneTooltip, IconButton, PrintIcon } from 'corvane-component';
import { lazy, Suspense, useState } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { CalendarPrintParams, GetPrintParams } from './printParams.ts';

const CalendarPrintContainer = lazy(async () => ({
  default: (await import('./CalendarPrintContainer.tsx')).CalendarPrintContainer,
}));

export function usePrintCalendar() {
  const { t } = useTranslation();
  const [props, setProps] = useState<CalendarPrintParams & { onPrintFinish: () => void }>();

  const action = (params: CalendarPrintParams) =>
    new Promise<{ isSuccess: true }>((resolve) => {
      function onPrintFinish() {
        setProps(undefined);
        resolve({ isSuccess: true });
      }
      setProps({ ...params, onPrintFinish });
    });

  return {
    getAction: () => ({ title: t('misctext.print'), action }),
    contextHolder: props && (
      <Suspense>
        <CalendarPrintContainer {...props} />
      </Suspense>
    ),
  };
}

export function CalendarPrintButton({ getParams }: { getParams: GetPrintParams }) {
  const { getAction, contextHolder } = usePrintCalendar();
  const { title, action } = getAction();

  function print() {
    const params = getParams();
    if (params) void action(params);
  }

  return (
    <>
      <CorVaneTooltip title={title} placement="topRight">
        <IconButton hasTooltip title={title} icon={<PrintIcon size={20} />} onClick={print} />
      </CorVaneTooltip>
      {contextHolder}
    </>
  );
}
