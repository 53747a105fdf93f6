import { contributeView } from '#web/service/contributions/index.ts';

export * from './useAccountExtensions.ts';
export * from './useFeatureSetFromExtensions.ts';

export const extensionContributions = [
  contributeView('window.overlay', {
    load: async () => (await import('./ExtensionOverlay.tsx')).ExtensionOverlay,
  }),
];
