/*
 * Supplies the recent templates and the rights to public ones, both governed by feature settings.
 */
import { useReactiveValue } from 'corvane-component';
import { useMemo } from 'react';
import { useCoreSDK, useFeatureSet, useFeatures, useUserSetting } from '#web/hooks/index.ts';

/** Loads nothing while templates are switched off. */
export function useGetRecentTemplates() {
  const { templateSDK } = useCoreSDK();
  const { enableMailTemplate } = useFeatureSet();
  const model = useMemo(
    () => (enableMailTemplate ? templateSDK.getRecentTemplateList() : undefined),
    [enableMailTemplate, templateSDK],
  );
  const { value } = useReactiveValue(model);
  // Without a model all three results are undefined, whatever value the hook still holds.
  const { templates, isLoading: loading, error } = (model && value) ?? {};
  return { templates, loading, error };
}

/** The organisation can forbid new public templates, or reserve them for administrators. */
export function usePublicTemplateRights() {
  // The settings are strings with opposite defaults: creating is allowed unless the value is
  // exactly 'false', while the limit to administrators applies only for exactly 'true'.
  const enableCreatePublicTemplate = useFeatures('enableCreatePublicTemplate') !== 'false';
  const isForAdmins = useFeatures('publicTemplateAdminOnly') === 'true';
  const isAdmin = useUserSetting('admin');
  return { enableCreatePublicTemplate, disableSaveAsPublicTemplate: isForAdmins && !isAdmin };
}
