import { createContext, type ReactNode, useContext, useMemo } from 'react';
import type { FeatureSet } from './FeatureSet.ts';

export const defaultFeatures: FeatureSet = { moduleLayoutMode: 'v1', headerCustomLinks: [] };

export const FeatureContext = createContext(defaultFeatures);

/** Lays the host's values over the defaults. Keep `value` stable between renders. */
export function FeatureSetProvider({
  value,
  children,
}: {
  value?: Partial<FeatureSet>;
  children: ReactNode;
}) {
  const features = useMemo(() => ({ ...defaultFeatures, ...value }), [value]);
  return <FeatureContext value={features}>{children}</FeatureContext>;
}

export const useFeatureSet = () => useContext(FeatureContext);
