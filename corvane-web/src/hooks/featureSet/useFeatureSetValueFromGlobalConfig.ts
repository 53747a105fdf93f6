import { useMemo } from 'react';
import type { FeatureSet } from './FeatureSet.ts';
import { useAssistantFeatures } from './useAssistantFeatures.ts';
import { useComposeFeatures } from './useComposeFeatures.ts';
import { useMailFeatures } from './useMailFeatures.ts';
import { usePeopleAndCalendarFeatures } from './usePeopleAndCalendarFeatures.ts';
import { useSecurityFeatures } from './useSecurityFeatures.ts';
import { useSettingsFeatures } from './useSettingsFeatures.ts';
import { useShellFeatures } from './useShellFeatures.ts';

/** The part of the feature set that follows from the account's server configuration. */
export function useFeatureSetValueFromGlobalConfig(): Partial<FeatureSet> {
  const shell = useShellFeatures();
  const mail = useMailFeatures();
  const assistant = useAssistantFeatures();
  const compose = useComposeFeatures();
  const settings = useSettingsFeatures();
  const security = useSecurityFeatures();
  const people = usePeopleAndCalendarFeatures();
  return useMemo(
    () => ({
      ...shell,
      ...mail,
      ...assistant,
      ...compose,
      ...settings,
      ...security,
      ...people,
    }),
    [shell, mail, assistant, compose, settings, security, people],
  );
}
