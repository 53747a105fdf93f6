import { lazy, Suspense, useState } from 'react';

const LocalDraftListModal = lazy(async () => ({
  default: (await import('./LocalDraftListModal.tsx')).LocalDraftListModal,
}));

/** The dialog that lists the drafts that are kept only on this computer. */
export function useLocalDraftListModal() {
  const [isOpen, setIsOpen] = useState<boolean>();
  return {
    show: () => setIsOpen(true),
    ctxHolder: isOpen !== undefined && (
      <Suspense>
        <LocalDraftListModal open={isOpen} onClose={() => setIsOpen(false)} />
      </Suspense>
    ),
  };
}
