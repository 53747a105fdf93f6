import type { ParseKeys } from 'i18next';
import type { ComponentType } from 'react';
import type { AppInterface, CoreSDK, FeatureSet, ShowError } from '#web/hooks/index.ts';
import { createLazyView, type LazyView } from '#web/utils/index.ts';
import type { CommandPlaces, ViewPlaces } from './places.ts';

interface Offer {
  /** Called while rendering. Without it, every account gets the contribution. */
  isOffered?: (features: FeatureSet) => boolean;
}

export interface ViewContribution<Place extends keyof ViewPlaces> extends Offer {
  place: Place;
  key: string;
  view: LazyView<ViewPlaces[Place]>;
}

type RunCommand<Target> = (
  target: Target,
  account: { sdk: CoreSDK; app: AppInterface; showError: ShowError },
) => unknown;

export interface CommandContribution<Place extends keyof CommandPlaces> extends Offer {
  place: Place;
  titleKey: ParseKeys;
  Icon: ComponentType<{ size?: number }>;
  /** Counts the clicks on it. */
  tracking?: { Click: string };
  /** Imports the command's code when the user picks it. */
  load: () => Promise<RunCommand<CommandPlaces[Place]>>;
}

export type Contribution =
  | { [Place in keyof ViewPlaces]: ViewContribution<Place> }[keyof ViewPlaces]
  | { [Place in keyof CommandPlaces]: CommandContribution<Place> }[keyof CommandPlaces];

let viewCount = 0;

/**
 * Renders a component at a place of another feature's view. `load` imports it on first use. The call stands in
 * the feature's `contributions.ts`, which `modules/shell/contributions.ts` lists.
 */
export function contributeView<Place extends keyof ViewPlaces>(
  place: Place,
  { load, isOffered }: Offer & { load: () => Promise<ComponentType<ViewPlaces[Place]>> },
): ViewContribution<Place> {
  viewCount += 1;
  return { place, key: `${place} ${viewCount}`, isOffered, view: createLazyView(load) };
}

/** Adds an entry to a menu of another feature. */
export function contributeCommand<Place extends keyof CommandPlaces>(
  place: Place,
  command: Omit<CommandContribution<Place>, 'place'>,
): CommandContribution<Place> {
  return { ...command, place };
}
