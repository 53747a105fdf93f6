/*
 * Offers a proofreading view beside each of the two editors when enableEditorProofreading is set,
 * and imports the code of a view only when load is called.
 */
import { contributeView } from '#web/service/contributions/index.ts';

export const proofreadingContributions = [
  contributeView('compose.besideEditor', {
    isOffered: ({ enableEditorProofreading }) => Boolean(enableEditorProofreading),
    load: async () => (await import('./panel/ComposeProofreading.tsx')).ComposeProofreading,
  }),
  contributeView('compose.besideClassicEditor', {
    isOffered: ({ enableEditorProofreading }) => Boolean(enableEditorProofreading),
    load: async () => (await import('./classic/ClassicProofreading.tsx')).ClassicProofreading,
  }),
];
