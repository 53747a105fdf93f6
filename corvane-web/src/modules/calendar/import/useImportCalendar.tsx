import { useComponentToImperativeAPI } from 'corvane-component';
import { lazy } from 'react';

const ImportCalendarFlowModal = lazy(async () => ({
  default: (await import('./ImportCalendarFlowModal.tsx')).ImportCalendarFlowModal,
}));

const AwaitedFlow = ({ onFinish }: { onFinish: () => void }) => (
  <ImportCalendarFlowModal onSubmit={onFinish} onCancel={onFinish} />
);

export function useImportCalendar() {
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedFlow);
  return { showImportCalendar: () => show({}), contextHolder: ctxHolder };
}
