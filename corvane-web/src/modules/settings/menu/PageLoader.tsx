import { type ComponentType, useEffect, useState } from 'react';
import { SettingsPage } from '../frame/SettingsPage.tsx';
import { SettingsLoading } from '../frame/states.tsx';
import { settingsPages } from './settingsPages.ts';

const pages: Readonly<Record<string, () => Promise<ComponentType>>> = settingsPages;
const loadedPages = new Map<string, ComponentType>();

async function loadPage(menuId: string) {
  const Page = await pages[menuId]?.();
  if (Page) loadedPages.set(menuId, Page);
  return Page;
}

/**
 * Shows a skeleton until the page's chunk is there. Suspense would hold the skeleton for 300 ms,
 * however fast the chunk loads.
 */
export function PageLoader({ menuId, title }: { menuId: string; title: string }) {
  const [Page, setPage] = useState(() => loadedPages.get(menuId));
  useEffect(() => {
    loadPage(menuId).then(
      (loaded) => setPage(() => loaded),
      // Throwing during the update hands the failure to the tab's error boundary.
      (error: unknown) =>
        setPage(() => {
          throw error;
        }),
    );
  }, [menuId]);
  return Page ? <Page /> : <SettingsPage title={title} content={<SettingsLoading />} />;
}
