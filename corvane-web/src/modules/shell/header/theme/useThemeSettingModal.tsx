import { lazy, Suspense, useState } from 'react';

const ThemeSettingModal = lazy(async () => ({
  default: (await import('./ThemeSettingModal.tsx')).ThemeSettingModal,
}));

export function useThemeSettingModal() {
  const [isOpen, setIsOpen] = useState(false);
  return {
    showThemeModal: () => setIsOpen(true),
    modalPlaceholder: isOpen && (
      <Suspense>
        <ThemeSettingModal onClose={() => setIsOpen(false)} />
      </Suspense>
    ),
  };
}
