import { type ReactNode, useMemo } from 'react';
import {
  type FeatureSet,
  FeatureSetProvider,
  useFeatureSetValueFromGlobalConfig,
} from '#web/hooks/index.ts';

/** Assembles the current account's feature set. The host's own switches win over the server's. */
export function WebMailFeatureSetProvider({
  hostFeatures,
  children,
}: {
  hostFeatures: Partial<FeatureSet>;
  children: ReactNode;
}) {
  const serverFeatures = useFeatureSetValueFromGlobalConfig();
  const value = useMemo(
    () => ({ ...serverFeatures, ...hostFeatures }),
    [serverFeatures, hostFeatures],
  );
  return <FeatureSetProvider value={value}>{children}</FeatureSetProvider>;
}
