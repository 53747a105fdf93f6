import { lazy } from 'react';

const preloadEditor = async () => (await import('./preloadEditor.ts')).preloadEditor();

export async function loadComposeTab() {
  const [{ ComposeTab }] = await Promise.all([import('./ComposeTab.tsx'), preloadEditor()]);
  return ComposeTab;
}

/** The parts of a compose tab, for the mail merge and the event editor. */
export async function loadComposeViews() {
  const [views] = await Promise.all([import('./sharedViews.ts'), preloadEditor()]);
  return views;
}

/** What prepares the first mail in idle time. */
export async function loadWarmUp() {
  const [{ WarmUpPage }, { warmUpEditor }] = await Promise.all([
    import('./WarmUpPage.tsx'),
    preloadEditor(),
  ]);
  return { WarmUpPage, warmUpEditor };
}

export const CompactComposePage = lazy(async () => {
  const [page] = await Promise.all([import('./CompactComposePage.tsx'), preloadEditor()]);
  return { default: page.CompactComposePage };
});
