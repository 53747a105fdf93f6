import type { ComponentType } from 'react';

/** The page of each menu entry, as a lazy chunk. An entry without a page is hidden. */
export const settingsPages: Record<string, () => Promise<ComponentType>> = {
  'account-configration-setting': async () =>
    (await import('../accounts/AccountSettings.tsx')).AccountsPage,
};
