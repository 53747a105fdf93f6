import { type ReactNode, useMemo } from 'react';
import {
  type FeatureSet,
  FeatureSetProvider,
  useFeatureSetValueFromGlobalConfig,
} from '#web/hooks/index.ts';
import { useAccountExtensions } from '../extensions/useAccountExtensions.ts';
import { useFeatureSetFromExtensions } from '../extensions/useFeatureSetFromExtensions.ts';

/** Assembles the current account's feature set. The host's own switches win over the server's. */
export function WebMailFeatureSetProvider({
  hostFeatures,
  children,
}: {
  hostFeatures: Partial<FeatureSet>;
  children: ReactNode;
}) {
  const serverFeatures = useFeatureSetValueFromGlobalConfig();
  const extensionFeatures = useFeatureSetFromExtensions(useAccountExtensions());
  const value = useMemo(
    () => ({ ...serverFeatures, ...extensionFeatures, ...hostFeatures }),
    [serverFeatures, extensionFeatures, hostFeatures],
  );
  return <FeatureSetProvider value={value}>{children}</FeatureSetProvider>;
}
