import { lazy, Suspense, useState } from 'react';

const ImportCalendarFlowModal = lazy(async () => ({
  default: (await import('./ImportCalendarFlowModal.tsx')).ImportCalendarFlowModal,
}));

export function useImportCalendar() {
  const [isVisible, setIsVisible] = useState(false);
  const hide = () => setIsVisible(false);
  return {
    showImportCalendar: () => setIsVisible(true),
    contextHolder: isVisible && (
      <Suspense>
        <ImportCalendarFlowModal onSubmit={hide} onCancel={hide} />
      </Suspense>
    ),
  };
}
