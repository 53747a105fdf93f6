/*
 * Contributes the extension layer to `window.overlay`; its module is imported only on load.
 */
import { contributeView } from '#web/service/contributions/index.ts';

export const extensionContributions = [
  contributeView('window.overlay', {
    load: async () => (await import('./ExtensionOverlay.tsx')).ExtensionOverlay,
  }),
];
