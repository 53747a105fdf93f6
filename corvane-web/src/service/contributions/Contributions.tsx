import { createContext, type ReactNode, Suspense, use, useState } from 'react';
import { ErrorBoundary, RetryNotice } from '#web/components/index.ts';
import { useFeatureSet } from '#web/hooks/index.ts';
import type { Contribution, ViewContribution } from './contribute.ts';
import type { ViewPlaces } from './places.ts';

/** What all features have registered. */
export const ContributionsContext = createContext<readonly Contribution[]>([]);

interface ContributionsProps<Place extends keyof ViewPlaces> {
  place: Place;
  /** What each view gets as its props. */
  props: ViewPlaces[Place];
  /** Shows while a view's code loads. */
  loading?: ReactNode;
  /** Shows when no feature contributes. */
  otherwise?: ReactNode;
  /** For a place without room to report that a view has failed. */
  hidesFailures?: boolean;
}

function useOffered<Place extends keyof ViewPlaces>(place: Place) {
  const features = useFeatureSet();
  const isHere = (other: Contribution): other is Contribution & ViewContribution<Place> =>
    other.place === place;
  return use(ContributionsContext)
    .filter(isHere)
    .filter(({ isOffered }) => isOffered?.(features) ?? true);
}

/** Whether a place will show anything, for a view that keeps room for it. */
export const useHasContributions = (place: keyof ViewPlaces) => useOffered(place).length > 0;

/** Renders what other features contribute to a view. */
export function Contributions<Place extends keyof ViewPlaces>({
  place,
  otherwise,
  ...shown
}: ContributionsProps<Place>) {
  const offered = useOffered(place);
  if (offered.length === 0) return otherwise;
  return offered.map((contribution) => (
    <Contributed key={contribution.key} contribution={contribution} {...shown} />
  ));
}

/** A view that crashes leaves the others, and the place's owner, alone. */
function Contributed<Place extends keyof ViewPlaces>({
  contribution: { view },
  props,
  loading,
  hidesFailures,
}: Omit<ContributionsProps<Place>, 'place' | 'otherwise'> & {
  contribution: ViewContribution<Place>;
}) {
  const [{ View, attempt }, setAttempt] = useState(() => ({ View: view.getView(), attempt: 0 }));
  const retry = () => setAttempt({ View: view.getView({ reload: true }), attempt: attempt + 1 });
  return (
    <ErrorBoundary key={attempt} fallback={() => !hidesFailures && <RetryNotice onRetry={retry} />}>
      <Suspense fallback={loading}>
        <View {...props} />
      </Suspense>
    </ErrorBoundary>
  );
}
