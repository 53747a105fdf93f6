import type { ReactNode } from 'react';
import {
  type FeatureSet,
  FeatureSetProvider,
  useFeatureSetValueFromGlobalConfig,
} from '#web/hooks/index.ts';
import {
  useAccountExtensions,
  useFeatureSetFromExtensions,
} from '#web/modules/extensions/index.ts';
import { ContributionsContext } from '#web/service/contributions/index.ts';
import { contributions } from '../contributions.ts';

/** Provides the current account's feature set, and what features contribute under it. The host's own switches win over the server's. */
export function WebMailFeatureSetProvider({
  hostFeatures,
  children,
}: {
  hostFeatures: Partial<FeatureSet>;
  children: ReactNode;
}) {
  const serverFeatures = useFeatureSetValueFromGlobalConfig();
  const extensionFeatures = useFeatureSetFromExtensions(useAccountExtensions());
  const value = { ...serverFeatures, ...extensionFeatures, ...hostFeatures };
  return (
    <ContributionsContext value={contributions}>
      <FeatureSetProvider value={value}>{children}</FeatureSetProvider>
    </ContributionsContext>
  );
}
