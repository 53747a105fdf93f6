/*
 * Lets callers open the theme dialog with a function call; its code is loaded on first use. The
 * caller gets modalPlaceholder along with showThemeModal, to place it in its own output.
 */
import { useComponentToImperativeAPI } from 'corvane-component';
import { lazy } from 'react';

const ThemeSettingModal = lazy(async () => ({
  default: (await import('./ThemeSettingModal.tsx')).ThemeSettingModal,
}));

export function useThemeSettingModal() {
  const { show, ctxHolder } = useComponentToImperativeAPI(ThemeSettingModal);
  return { showThemeModal: () => show({}), modalPlaceholder: ctxHolder };
}
