import { createContext, type ReactNode, useContext, useRef } from 'react';
import { isShallowEqual } from '#web/utils/isShallowEqual.ts';
import type { FeatureSet } from './FeatureSet.ts';

export const defaultFeatures: FeatureSet = { moduleLayoutMode: 'v1', headerCustomLinks: [] };

export const FeatureContext = createContext(defaultFeatures);

/** Lays the host's values over the defaults. Keep each member of `value` stable between renders. */
export function FeatureSetProvider({
  value,
  children,
}: {
  value?: Partial<FeatureSet>;
  children: ReactNode;
}) {
  const features = { ...defaultFeatures, ...value };
  const latest = useRef(features);
  if (!isShallowEqual(latest.current, features)) latest.current = features;
  return <FeatureContext value={latest.current}>{children}</FeatureContext>;
}

export const useFeatureSet = () => useContext(FeatureContext);
