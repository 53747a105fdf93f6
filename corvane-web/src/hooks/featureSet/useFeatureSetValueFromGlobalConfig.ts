import type { FeatureSet } from './FeatureSet.ts';
import { useAssistantFeatures } from './useAssistantFeatures.ts';
import { useComposeFeatures } from './useComposeFeatures.ts';
import { useMailFeatures } from './useMailFeatures.ts';
import { usePeopleAndCalendarFeatures } from './usePeopleAndCalendarFeatures.ts';
import { useSecurityFeatures } from './useSecurityFeatures.ts';
import { useSettingsFeatures } from './useSettingsFeatures.ts';
import { useShellFeatures } from './useShellFeatures.ts';

/** The part of the feature set that follows from the account's server configuration. */
export const useFeatureSetValueFromGlobalConfig = (): Partial<FeatureSet> => ({
  ...useShellFeatures(),
  ...useMailFeatures(),
  ...useAssistantFeatures(),
  ...useComposeFeatures(),
  ...useSettingsFeatures(),
  ...useSecurityFeatures(),
  ...usePeopleAndCalendarFeatures(),
});
