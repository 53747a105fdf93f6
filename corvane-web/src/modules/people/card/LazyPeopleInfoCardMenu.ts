import { lazy } from 'react';

/** The controlled card, for views that load at start-up. Needs a `Suspense` above it. */
export const LazyPeopleInfoCardMenu = lazy(async () => {
  // The card opens at once, so its content must not wait for the popover's chunk.
  const [{ ControlledPeopleInfoCardMenu }] = await Promise.all([
    import('./PeopleInfoCardMenu.tsx'),
    import('./PeopleCardContent.tsx'),
  ]);
  return { default: ControlledPeopleInfoCardMenu };
});
