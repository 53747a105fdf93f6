import {
  CorVaneTooltip,
  IconButton,
  PrintIcon,
  useComponentToImperativeAPI,
} from 'corvane-component';
import { lazy } from 'react';
import { succeeded } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { CalendarPrintParams, GetPrintParams } from './printParams.ts';

const CalendarPrintContainer = lazy(async () => ({
  default: (await import('./CalendarPrintContainer.tsx')).CalendarPrintContainer,
}));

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
