import { lazy } from 'react';

/** The controlled card, for views that load at start-up. Needs a `Suspense` above it. */
export const LazyPeopleInfoCardMenu = lazy(async () => ({
  default: (await import('./PeopleInfoCardMenu.tsx')).ControlledPeopleInfoCardMenu,
}));
