import { lazy } from 'react';

/** Loads the editor's chunk ahead of its first use; call it when the page is idle. */
export const preloadEditor = () => import('./mailEditor/MailEditor.tsx');

export const MailEditor = lazy(async () => ({ default: (await preloadEditor()).MailEditor }));

export const RoosterEditor = lazy(async () => ({
  default: (await import('./RoosterEditor.tsx')).RoosterEditor,
}));
