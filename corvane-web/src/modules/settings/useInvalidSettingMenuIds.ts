import { useMemo } from 'react';
import { useFeatureSet } from '#web/hooks/index.ts';

/** The ids of the settings pages that this client can't open. */
export function useInvalidSettingMenuIds(): readonly string[] {
  const { enableMailTemplate } = useFeatureSet();
  return useMemo(() => (enableMailTemplate ? [] : ['mailTemplate']), [enableMailTemplate]);
}
