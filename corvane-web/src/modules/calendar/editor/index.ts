import { lazy } from 'react';

export type { CompactEventPageHandle } from './CompactEventPage.tsx';
export * from './createEventFromMail.ts';
export { flushEventBody } from './eventBodyWriters.ts';
export { holdInPopup } from './eventPopups.ts';
export { hasTypedTitle, startEventTypeAhead } from './startEventTypeAhead.ts';

export const loadComposeEventTab = async () =>
  (await import('./ComposeEventTab.tsx')).ComposeEventTab;

export const CompactEventPage = lazy(async () => ({
  default: (await import('./CompactEventPage.tsx')).CompactEventPage,
}));
