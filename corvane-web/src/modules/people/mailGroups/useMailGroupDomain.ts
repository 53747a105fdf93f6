import { useGlobalEnv, useUserSetting } from '#web/hooks/index.ts';

/** The domain of new groups; undefined while the configuration loads. */
export function useMailGroupDomain(): string | undefined {
  const config = useGlobalEnv('stringConfig');
  const ownDomain = useUserSetting('domain');
  return config && (config.mailgroupDomain || ownDomain);
}
